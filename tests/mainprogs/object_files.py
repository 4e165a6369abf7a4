"""Record files of stored objects, written and read without the program's code. A field is an array [site, ...]."""
import re
import struct
import sys
from pathlib import Path

import numpy as np

sys.path.append(str(Path(__file__).parents[1] / "lib"))
from gauge_formats import lime_record, site_checksums


def document(root, **elements):
    return f"<{root}>" + "".join(f"<{name}>{value}</{name}>" for name, value in elements.items()) + f"</{root}>"


def data_of(field):
    return field.astype(field.dtype.newbyteorder(">")).tobytes()


def record_file(extents, file_xml, *records):
    """Each record is its XML and a field; a list of real numbers is one datum for the whole lattice."""
    text = lambda kind, xml, **flags: lime_record("plover-" + kind, xml.encode() + b"\0", **flags)
    info = document("ploverFile", version=1.1, spacetime=4, dims="%d %d %d %d " % extents, volfmt=0)
    parts = [text("private-file-xml", info, begin=True), text("file-xml", file_xml, end=True)]
    for xml, field in records:
        constants = isinstance(field, list)
        field = np.array([field]) if constants else field
        count, data = field.shape[1] if constants or field.shape[1:] == (4, 3, 3) else 1, data_of(field)
        info = document("ploverRecord", version=1.1, globaldata=int(constants), datatype="any",
                        precision="F" if field.dtype == np.complex64 else "D",
                        typesize=len(data) // len(field) // count, datacount=count)
        a, b = site_checksums(data, len(field))
        parts += [text("private-record-xml", info, begin=True), text("record-xml", xml),
                  lime_record("plover-binary-data", data),
                  text("checksum", document("ploverChecksum", version=1.0, suma=f"{a:x}", sumb=f"{b:x}"), end=True)]
    return b"".join(parts)


def contents(file):
    """Documents, data and checksums in their order: all that does not depend on who wrote them, and when."""
    data, at, found = file.read_bytes() if isinstance(file, Path) else file, 0, []
    while at < len(data):
        length, kind = struct.unpack_from(">Q128s", data, at + 8)
        kind, body = kind.rstrip(b"\0").decode(), data[at + 144:at + 144 + length]
        at += 144 + length + -length % 8
        if kind.endswith("binary-data"):
            found.append(body)
        elif kind in ("plover-file-xml", "plover-record-xml", "plover-checksum"):
            xml = re.sub(r"<\?xml.*?\?>|\s|\0", "", body.decode())
            found.append(re.sub(r"<(\w+)></\1>", r"<\1/>", xml))
    return found
