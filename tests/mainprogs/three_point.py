"""For the tests of three-point functions: their inputs, and fields in numpy.

A field is an array [x, y, z, t, 12, 12], rows and columns being 3 * spin + colour; links are such fields too.
"""
from dense_fields import EPSILON, Gamma, adj, spin, tr
from object_files import contents
from program import *

L = (4, 4, 4, 6)
GRID = (1, 2, 2, 1)
GRID_IN_TIME = (2, 1, 1, 2)  # half of the nodes hold nothing of a slice
FRAME = {"nrow": L, "cfg_type": "DISORDERED"}
SITE = (1, 3, 2, 1)  # on the last node of the grid

# --- Inputs ---


def seqsource(kind, prop_ids, seqsource_id="seqsource", smearing={}, **group):
    group = {"version": 1, "SeqSourceType": kind, "j_decay": 3, "t_sink": 4, "sink_mom": (0, 0, 0), **group}
    return {**measurement("SEQSOURCE", {"version": 2, "SeqSource": group}, prop_ids=elems(prop_ids),
                          seqsource_id=seqsource_id),
            "PropSink": sink("", "", **smearing)["Param"]}


def seqprop_test(seqprop_id, sink_ids, gamma_insertion=0, **smearing):
    smearing = {"version": 2, "SourceType": "POINT_SOURCE", "j_decay": 3, **smearing}
    return {**measurement("SEQPROP_TEST", None, sink_ids=elems(sink_ids), seqprop_id=seqprop_id,
                          gamma_insertion=gamma_insertion),
            "PropSourceSmear": {"version": 6, "Source": smearing}}


def altered(test, object_id, old, new):
    """Reads a saved object back as "altered", with one text of its record replaced by another of the same length."""
    data = (test.folder / object_id).read_bytes()
    assert len(old) == len(new) and old.encode() in data
    handle, name = tempfile.mkstemp(dir=test.folder)
    with open(handle, "wb") as file:
        file.write(data.replace(old.encode(), new.encode()))
    return {"Name": "IBIS_READ_NAMED_OBJECT", "NamedObject": {"object_id": "altered", "object_type": "LatticePropagator"},
            "File": {"file_name": name}}


def groups(run, path):
    return run.root.findall("InlineObservables/elem/" + path)


# --- Fields ---

G = [spin(gamma) for gamma in Gamma]
X = np.indices(L)


def matrices(data, *shape):
    """From the order of files: both spins, then both colours."""
    return np.frombuffer(data, ">c16").reshape(-1, 4, 4, 3, 3).swapaxes(2, 3).reshape(*shape, 12, 12).astype(complex)


def load(test, object_id):
    data = contents(test.folder / object_id)[2]
    if object_id != GAUGE:
        return matrices(data, *L[::-1]).transpose(3, 2, 1, 0, 4, 5)
    u = np.frombuffer(data, ">c16").reshape(*L[::-1], 4, 3, 3).transpose(4, 3, 2, 1, 0, 5, 6)
    return np.einsum("st,...ab->...satb", np.eye(4), u).reshape(4, *L, 12, 12)


def ahead(u, f, mu):
    return u[mu] @ np.roll(f, -1, mu)


def behind(u, f, mu):
    return np.roll(adj(u[mu]) @ f, 1, mu)


def space(j_decay):
    return [mu for mu in range(4) if mu != j_decay]


def wave(p, origin, j_decay=3):
    return np.exp(2j * np.pi * sum(n * (X[mu] - origin[mu]) / L[mu] for n, mu in zip(p, space(j_decay))))


def times(numbers, f):
    return numbers[..., None, None] * f


def slice_sums(density, p=(0, 0, 0), origin=(0, 0, 0, 0), j_decay=3):
    return (wave(p, origin, j_decay) * density).sum(axis=tuple(space(j_decay)))


def slice_norms(f, j_decay=3):
    return slice_sums(tr(adj(f) @ f), j_decay=j_decay).real
