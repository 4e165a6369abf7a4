"""The four-dimensional operators that five-dimensional actions stand for, as dense matrices on a tiny lattice."""
import sys

from program import *

sys.path.insert(0, str(ROOT / "tests/lib"))
import gauge_formats

NROW, SOURCE = (2, 2, 2, 4), (1, 0, 1, 3)
M5, MASS = 1.3, 0.3
VOLUME = int(np.prod(NROW))
ONE = np.eye(12 * VOLUME)


def gamma(columns, powers):
    g = np.zeros((4, 4), complex)
    g[range(4), columns] = 1j ** np.array(powers)
    return g


GAMMA = [gamma((3, 2, 1, 0), (1, 1, 3, 3)), gamma((3, 2, 1, 0), (2, 0, 0, 2)), gamma((2, 3, 0, 1), (1, 3, 3, 1)),
         gamma((2, 3, 0, 1), (0, 0, 0, 0))]


def on_lattice(spin_matrix):
    return np.kron(np.eye(VOLUME), np.kron(spin_matrix, np.eye(3)))


G5 = on_lattice(np.diag([1, 1, -1, -1]))
LINKS = gauge_formats.random_field(NROW)
ETA = ONE[:, 12 * gauge_formats.site(SOURCE, NROW):][:, :12]


def wilson(mass, f=(1, 1, 1, 1)):
    """The hops of direction mu are multiplied by f[mu]."""
    D = np.zeros((VOLUME, 12, VOLUME, 12), complex)
    for x in gauge_formats.coordinates(NROW):
        for mu in range(4):
            y = [(c + (nu == mu)) % NROW[nu] for nu, c in enumerate(x)]
            here, there = gauge_formats.site(x, NROW), gauge_formats.site(y, NROW)
            U = f[mu] * np.array(gauge_formats.matrix(LINKS[mu][here])) * (-1 if mu == 3 and y[3] == 0 else 1)
            D[here, :, there] += np.kron(np.eye(4) - GAMMA[mu], U)
            D[there, :, here] += np.kron(np.eye(4) + GAMMA[mu], U.conj().T)
    return (sum(f) + mass) * ONE - D.reshape(ONE.shape) / 2


def kernel(mass, difference, **anisotropy):
    """D_W / (2 + (b5 - c5) D_W)"""
    D_W = wilson(mass, **anisotropy)
    return np.linalg.solve(2 * ONE + difference * D_W, D_W)


def correlator(a, b):
    """Re tr a^dag b by time slice, from the source's on."""
    return np.roll((a.conj() * b).real.reshape(NROW[3], -1).sum(1), -SOURCE[3])


class Quark:
    """With b5 + c5 by slice, and one b5 - c5."""

    def __init__(self, sums, difference, **anisotropy):
        h, V = np.linalg.eigh(G5 @ kernel(-M5, difference, **anisotropy))
        function = lambda values: (V * values) @ V.conj().T
        steps = [(1 - s * h) / (1 + s * h) for s in sums]
        T = np.prod(steps, 0)
        sign = (1 - T) / (1 + T)
        solution = np.linalg.solve((1 + MASS) / 2 * ONE + (1 - MASS) / 2 * G5 @ function(sign), ETA)
        self.q = (solution - ETA) / (1 - MASS)
        self.at = lambda s: function(np.prod(steps[:s], 0) / (1 + T)) @ solution  # between slices s - 1 and s
        self.q_mp = self.at(len(sums) // 2)
        Delta = function((1 - sign ** 2) / 4)
        self.delta_q, self.delta_eta = Delta @ self.q, Delta @ ETA


def both(name):
    return [name, "UNPRECONDITIONED_" + name]
