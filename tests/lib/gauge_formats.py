"""Gauge configuration files of every format, written and read without the program's code.

A field is u[mu][site]: 18 numbers, a 3x3 matrix row by row, each entry real part first. Sites are numbered with the
first coordinate running fastest.
"""
import random
import re
import struct
import zlib
from itertools import product


def coordinates(extents):
    """Of all sites, in the order of their numbers."""
    return [x[::-1] for x in product(*(range(n) for n in reversed(extents)))]


def site(x, extents):
    number = 0
    for coordinate, extent in reversed(list(zip(x, extents))):
        number = number * extent + coordinate % extent
    return number


# --- SU(3) ---

def matrix(link):
    return [[complex(link[6 * i + 2 * j], link[6 * i + 2 * j + 1]) for j in range(3)] for i in range(3)]


def numbers(m):
    return tuple(x for row in m for z in row for x in (z.real, z.imag))


def third_row(a, b):
    return [(a[(i + 1) % 3] * b[(i + 2) % 3] - a[(i + 2) % 3] * b[(i + 1) % 3]).conjugate() for i in range(3)]


def random_link(rng):
    a, b = ([complex(rng.gauss(0, 1), rng.gauss(0, 1)) for _ in range(3)] for _ in range(2))
    a = [z / sum(abs(w) ** 2 for w in a) ** 0.5 for z in a]
    overlap = sum(z.conjugate() * w for z, w in zip(a, b))
    b = [w - overlap * z for z, w in zip(a, b)]
    b = [z / sum(abs(w) ** 2 for w in b) ** 0.5 for z in b]
    return numbers([a, b, third_row(a, b)])


def random_field(extents, seed=1):
    rng = random.Random(seed)
    return [[random_link(rng) for _ in coordinates(extents)] for _ in range(4)]


def plaquette_and_link(u, extents):
    """Mean real traces, 1 on the unit field."""
    m = [[matrix(link) for link in links] for links in u]
    times = lambda a, b: [[sum(a[i][k] * b[k][j] for k in range(3)) for j in range(3)] for i in range(3)]
    plaquettes = 0
    for n, x in enumerate(coordinates(extents)):
        ahead = [site([c + (d == mu) for d, c in enumerate(x)], extents) for mu in range(4)]
        for mu, nu in product(range(4), range(4)):
            if nu < mu:
                a, b = times(m[mu][n], m[nu][ahead[mu]]), times(m[nu][n], m[mu][ahead[nu]])
                plaquettes += sum((a[i][j] * b[i][j].conjugate()).real for i in range(3) for j in range(3))
    volume = len(u[0])
    traces = sum(link[0] + link[8] + link[16] for links in u for link in links)
    return plaquettes / (18 * volume), traces / (12 * volume)


def single_precision(u):
    return [[struct.unpack("18f", struct.pack("18f", *link)) for link in links] for links in u]


# --- Links site by site ---

def pack(u, real=">d", count=18):
    """The first `count` numbers of the links of all directions at one site, then the next site's."""
    code = real[0] + str(count) + real[1]
    return b"".join(struct.pack(code, *links[n][:count]) for n in range(len(u[0])) for links in u)


def unpack(data, volume, real=">d", count=18):
    links = list(struct.iter_unpack(real[0] + str(count) + real[1], data))
    assert len(links) == 4 * volume, "wrong number of links"
    return [links[mu::4] for mu in range(4)]


# --- NERSC archive ---

def write_nersc(u, extents, rows=3, real=">f", label="a label", boundary="PERIODIC"):
    body = pack(u, real, 6 * rows)
    plaquette, link = plaquette_and_link(u, extents)
    header = ["BEGIN_HEADER", "HDR_VERSION = 1.0", "DATATYPE = 4D_SU3_GAUGE" + ("_3x3" if rows == 3 else "")]
    header += [f"DIMENSION_{mu + 1} = {extents[mu]}" for mu in range(4)]
    header += [f"BOUNDARY_{mu + 1} = {boundary}" for mu in range(4)]
    header += [f"CHECKSUM = {sum(struct.unpack(f'>{len(body) // 4}I', body)) % 2 ** 32:x}"]
    header += [f"LINK_TRACE = {link:.9f}", f"PLAQUETTE = {plaquette:.9f}", "SEQUENCE_NUMBER = 17"]
    header += [f"ENSEMBLE_LABEL = {label}", f"FLOATING_POINT = IEEE{32 if real == '>f' else 64}BIG", "END_HEADER", ""]
    return "\n".join(header).encode("latin1") + body


def read_nersc(data, extents):
    text, body = data.split(b"END_HEADER\n", 1)
    header = dict(line.split(" = ", 1) for line in text.decode().splitlines()[1:])
    assert [int(header[f"DIMENSION_{mu + 1}"]) for mu in range(4)] == list(extents)
    assert int(header["CHECKSUM"], 16) == sum(struct.unpack(f">{len(body) // 4}I", body)) % 2 ** 32
    assert header["FLOATING_POINT"] == "IEEE32BIG"
    count = 18 if header["DATATYPE"] == "4D_SU3_GAUGE_3x3" else 12
    u = unpack(body, len(coordinates(extents)), ">f", count)
    for name, value in zip(("PLAQUETTE", "LINK_TRACE"), plaquette_and_link(full(u), extents)):
        assert abs(float(header[name]) - value) < 1e-5, name
    return u


def full(u):
    """With the third row of links that have two."""
    complete = lambda link: link if len(link) == 18 else link + numbers([third_row(*matrix(link + 6 * (0,))[:2])])
    return [[complete(link) for link in links] for links in u]


# --- MILC and CP-PACS: read only ---

def write_milc(u, extents, order=">"):
    return struct.pack(order + "5i64siII", 20103, *extents, b"a date & <time>", 0, 1, 2) + pack(u, order + "d")


def write_cppacs(u, extents, order=">"):
    text = f"{'':14}{extents[0]:2} {extents[3]:2}".ljust(1020).encode()
    return struct.pack(order + "i", 19920410) + text + pack(u, order + "d")


# --- Kentucky: every number of a link as a field of its own, column by column ---

KYU_PLACES = [6 * row + 2 * column + part for column in range(3) for row in range(3) for part in range(2)]


def write_kyu(u, extents):
    return b"".join(struct.pack(f">{len(links)}d", *(link[k] for link in links)) for links in u for k in KYU_PLACES)


def read_kyu(data, extents):
    volume = len(coordinates(extents))
    fields = list(struct.iter_unpack(f">{volume}d", data))
    assert len(fields) == 72
    order = [KYU_PLACES.index(k) for k in range(18)]
    return [list(zip(*(fields[18 * mu + k] for k in order))) for mu in range(4)]


# --- Smew: a direction after another, even sites before odd ones, transposed ---

SMEW_BLOCKS = {1: "iifffff", 4: "iifffffffiii", 7: "iiiffffffffiiiiiifiiiffff"}


def smew_order(extents):
    even_first = lambda x: (sum(x) % 2, x[::-1])
    return [site(x, extents) for x in sorted(coordinates(extents), key=even_first)]


def transposed(link):
    return tuple(link[6 * j + 2 * i + part] for i in range(3) for j in range(3) for part in range(2))


def write_smew(u, extents, version=7):
    text = lambda s: struct.pack(f">{len(s) + 1}i", *s.encode(), 0)
    date, banner = text("1 Jan 99"), text("made by <a script>")
    codes = SMEW_BLOCKS[version]
    block = [0.25] * len(codes)
    for i, value in enumerate([4, 3] if version < 5 else [1, 4, 3]):
        block[i] = value
    block = [int(x) if code == "i" else x for x, code in zip(block, codes)]
    header = struct.pack(">3i", len(date) // 4, len(banner) // 4, 0) + date + banner + struct.pack(">i", version)
    header += struct.pack(">" + codes, *block) + struct.pack(">8i", *extents, 11, 0, 0, 0) + bytes(3280)
    return header + b"".join(struct.pack(">18f", *transposed(links[n])) for links in u for n in smew_order(extents))


def read_smew(data, extents):
    date, banner = struct.unpack_from(">2i", data)
    start = 12 + 4 * (date + banner)
    assert struct.unpack_from(">i", data, start) == (7,)
    assert struct.unpack_from(">4i", data, start + 104) == tuple(extents)
    order = smew_order(extents)
    links = [transposed(link) for link in struct.iter_unpack(">18f", data[start + 104 + 32 + 3280:])]
    assert len(links) == 4 * len(order)
    u = [[None] * len(order) for _ in range(4)]
    for k, link in enumerate(links):
        u[k // len(order)][order[k % len(order)]] = link
    return u


# --- Lattice record files: LIME records, of which the public ILDG format names two ---

def lime_record(kind, data, begin=False, end=False):
    header = struct.pack(">IHBBQ128s", 0x456789AB, 1, 128 * begin + 64 * end, 0, len(data), kind.encode())
    return header + data + bytes(-len(data) % 8)


def lime_records(data):
    records, at = {}, 0
    while at < len(data):
        magic, _, _, _, length, kind = struct.unpack_from(">IHBBQ128s", data, at)
        assert magic == 0x456789AB
        records[kind.rstrip(b"\0").decode()] = data[at + 144:at + 144 + length]
        at += 144 + length + -length % 8
    return records


def ildg_format(extents, bits):
    sizes = "".join(f"<{name}>{n}</{name}>" for name, n in zip(("lx", "ly", "lz", "lt"), extents))
    return f"<ildgFormat><version>1.0</version><field>su3gauge</field><precision>{bits}</precision>{sizes}</ildgFormat>"


def write_ildg(u, extents, real=">d"):
    return (lime_record("ildg-format", ildg_format(extents, 64 if real == ">d" else 32).encode(), begin=True) +
            lime_record("ildg-binary-data", pack(u, real), end=True))


def site_checksums(body, volume):
    size, a, b = len(body) // volume, 0, 0
    for n in range(volume):
        crc = zlib.crc32(body[n * size:(n + 1) * size])
        rotated = lambda k: (crc << k | crc >> (32 - k)) & 0xFFFFFFFF
        a, b = a ^ rotated(n % 29), b ^ rotated(n % 31)
    return a, b


def write_plover(u, extents, real=">f"):
    bits, body = (32, pack(u, real)) if real == ">f" else (64, pack(u, real))
    element = lambda name, value: f"<{name}>{value}</{name}>"
    document = lambda root, **x: element(root, "".join(element(*item) for item in x.items())).encode() + b"\0"
    a, b = site_checksums(body, len(u[0]))
    return b"".join([
        lime_record("plover-private-file-xml", document("ploverFile", version=1.1, spacetime=4, dims="%d %d %d %d " % tuple(extents), volfmt=0), begin=True),
        lime_record("plover-file-xml", document("gauge", id=3), end=True),
        lime_record("plover-private-record-xml", document("ploverRecord", version=1.1, date="today", globaldata=0, datatype=f"Wren_{'F' if bits == 32 else 'D'}3_ColorMatrix", precision="F" if bits == 32 else "D", colors=3, spins=4, typesize=bits * 18 // 8, datacount=4), begin=True),
        lime_record("plover-record-xml", document("script", beta=6)),
        lime_record("ildg-format", ildg_format(extents, bits).encode()),
        lime_record("ildg-binary-data", body),
        lime_record("plover-checksum", document("ploverChecksum", version=1.0, suma=f"{a:x}", sumb=f"{b:x}"), end=True)])


def read_ildg(data, extents):
    records = lime_records(data)
    text = records["ildg-format"].decode()
    assert [int(re.search(f"<{name}>(.*)</{name}>", text)[1]) for name in ("lx", "ly", "lz", "lt")] == list(extents)
    real = ">f" if "<precision>32</precision>" in text else ">d"
    volume = len(coordinates(extents))
    a, b = site_checksums(records["ildg-binary-data"], volume)
    sums = records["plover-checksum"].decode()
    assert f"<suma>{a:x}</suma><sumb>{b:x}</sumb>" in sums, sums
    return unpack(records["ildg-binary-data"], volume, real)
