"""Fields as numpy arrays [t, z, y, x, ...], and their way into the program's store. A quark's site is 12 x 12."""
from object_files import record_file
from program import *


def _gamma(columns, powers):
    return np.eye(4)[list(columns)] * (1j ** np.array(powers))[:, None]


_DIRECTIONS = [_gamma((3, 2, 1, 0), (1, 1, 3, 3)), _gamma((3, 2, 1, 0), (2, 0, 0, 2)), _gamma((2, 3, 0, 1), (1, 3, 3, 1)),
               _gamma((2, 3, 0, 1), (0, 0, 0, 0))]
Gamma = [np.eye(4)]
for _g in _DIRECTIONS:
    Gamma += [product @ _g for product in Gamma]
EPSILON = np.fromfunction(lambda i, j, k: (i - j) * (j - k) * (k - i) / 2, (3, 3, 3))


def spin(matrix):
    return np.kron(matrix, np.eye(3))


def color(matrix):
    return np.kron(np.eye(4), matrix)


def adj(a):
    return a.conj().swapaxes(-1, -2)


def tr(a):
    return np.trace(a, axis1=-2, axis2=-1)


def noise(nrow, *site, seed):
    real, imaginary = np.random.default_rng(seed).normal(size=(2, *nrow[::-1], *site))
    return real + 1j * imaginary


def su3(nrow, *site, seed):
    q = np.linalg.qr(noise(nrow, *site, 3, 3, seed=seed))[0]
    return q / np.linalg.det(q)[..., None, None] ** (1 / 3)


def ahead(field, mu, steps=1):
    return np.roll(field, -steps, 3 - mu)


def transformed(u, g):
    """Links are [t, z, y, x, mu, 3, 3]."""
    return np.stack([g @ u[..., mu, :, :] @ adj(ahead(g, mu)) for mu in range(4)], 4)


def indexed(quark):
    """[..., sink spin, sink colour, source spin, source colour]"""
    return quark.reshape(*quark.shape[:-2], 4, 3, 4, 3)


def stored(folder, object_id, field, record="<none/>"):
    """The measurement that reads links or a quark from a file made here."""
    is_quark = field.shape[-1] == 12
    sites = indexed(field).swapaxes(-2, -3) if is_quark else field
    handle, name = tempfile.mkstemp(dir=folder)
    with open(handle, "wb") as file:
        file.write(record_file(field.shape[3::-1], "<none/>", (record, sites.reshape(-1, *sites.shape[4:]))))
    kind = "LatticePropagator" if is_quark else "Multi1dLatticeColorMatrix"
    return {"Name": "IBIS_READ_NAMED_OBJECT", "NamedObject": {"object_id": object_id, "object_type": kind},
            "File": {"file_name": name}}
