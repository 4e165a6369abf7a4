"""Asqtad quarks with dense matrices and enumerated paths: a calculation that shares no code with the program.

A field is an array [x, y, z, t, colour, column]; links are u[mu].
"""
from itertools import permutations, product

import numpy as np


def dagger(a):
    return a.conj().swapaxes(-1, -2)


def random_links(nrow, seed=1, roughness=0.35):
    """Special unitary matrices around 1."""
    rng = np.random.default_rng(seed)
    h = roughness * (rng.normal(size=(4, *nrow, 3, 3)) + 1j * rng.normal(size=(4, *nrow, 3, 3)))
    angles, v = np.linalg.eigh(h + dagger(h))
    return v * np.exp(1j * (angles - angles.mean(-1, keepdims=True)))[..., None, :] @ dagger(v)


def alpha(nrow, mu):
    return (-1) ** np.indices(nrow)[:mu].sum(0)


def beta(nrow, mu):
    return (-1) ** np.indices(nrow)[mu + 1:].sum(0)


def step(u, f, mu, side):
    """f carried from the neighbour on that side."""
    return u[mu] @ np.roll(f, -1, mu) if side > 0 else np.roll(dagger(u[mu]) @ f, 1, mu)


def along(u, path, f):
    for mu, side in reversed(path):
        f = step(u, f, mu, side)
    return f


def with_boundary(u, boundary):
    u = u.copy()
    for mu in range(4):
        np.moveaxis(u[mu], mu, 0)[-1] *= boundary[mu]
    return u


def asqtad_paths(mu, u0):
    """(weight, path) of the fat link. These are the textbook's weights, for links without the staggered signs."""
    others = [nu for nu in range(4) if nu != mu]
    detours = [(weight, list(zip(dirs, sides))) for n, weight in enumerate((5 / 8, 1 / 16, 1 / 64, 1 / 384))
               for dirs in permutations(others, n) for sides in product((1, -1), repeat=n)]
    detours += [(-1 / 16, [(nu, side)] * 2) for nu in others for side in (1, -1)]
    return [(weight / u0 ** (2 * len(out)), out + [(mu, 1)] + [(nu, -side) for nu, side in reversed(out)])
            for weight, out in detours]


def forward_hops(links, length):
    """The matrix of sum_mu links[mu](x) psi(x + length mu)."""
    nrow = links[0].shape[:4]
    site = np.arange(np.prod(nrow)).reshape(nrow)
    H = np.zeros((site.size, 3, site.size, 3), complex)
    for mu in range(4):
        H[site, :, np.roll(site, -length, mu), :] += links[mu]
    return H.reshape(3 * site.size, -1)


def asqtad_links(u, u0, boundary):
    u, one = with_boundary(u, boundary), np.broadcast_to(np.eye(3), u[0].shape)
    return (np.array([sum(w * along(u, path, one) for w, path in asqtad_paths(mu, u0)) for mu in range(4)]),
            np.array([along(u, [(mu, 1)] * 3, one) / (-24 * u0 ** 2) for mu in range(4)]))


def asqtad_matrix(u, mass, u0, boundary):
    signs = np.array([alpha(u.shape[1:5], mu) for mu in range(4)])[..., None, None]
    fat, naik = asqtad_links(u, u0, boundary)
    H = forward_hops(signs * fat, 1) + forward_hops(signs * naik, 3)
    return 2 * mass * np.eye(len(H)) + H - dagger(H)


def klein_gordon_matrix(u, mass, boundary):
    H = forward_hops(with_boundary(u, boundary), 1)
    return (4 + mass) * np.eye(len(H)) - (H + dagger(H)) / 2


def apply(matrix, f):
    return (matrix @ f.reshape(len(matrix), -1)).reshape(f.shape)


def point(nrow, site=(0, 0, 0, 0)):
    f = np.zeros((*nrow, 3, 3), complex)
    f[tuple(site)] = np.eye(3)
    return f


def to_corner(u, f, dirs, sym=True):
    sides = list(product((1, -1) if sym else (1,), repeat=len(dirs)))
    return np.mean([along(u, list(zip(order, s)), f) for order in permutations(dirs) for s in sides], axis=0)


def fuzz(u, f, width):
    return sum(along(u, [(mu, side)] * width, f) for mu in range(3) for side in (1, -1))


def slices(a, b, sign=1):
    return (sign * (a.conj() * b).sum((-1, -2))).sum((0, 1, 2))


def nucleon(q1, q2, q3):
    eps = np.zeros((3, 3, 3))
    for p in permutations(range(3)):
        eps[p] = np.linalg.det(np.eye(3)[list(p)])
    even = [q[::2, ::2, ::2] for q in (q1, q2, q3)]
    return 6 * np.einsum("abc,def,...ad,...be,...cf->...", eps, eps, *even, optimize=True).sum((0, 1, 2))


class Noise:
    """The program's random numbers, x -> a x mod 2^47, from a small seed."""
    A, MODULUS = 0x4C65DA2C866D, 2 ** 47

    def __init__(self, nrow, seed):
        self.nrow, self.seed = nrow, seed
        volume = int(np.prod(nrow))
        self.sites = [pow(self.A, n + 1, self.MODULUS) for n in range(volume)]
        self.stride = pow(self.A, volume + 1, self.MODULUS)

    def uniform(self, count):
        """[x, y, z, t, count], to the single precision that they have."""
        draws = []
        for _ in range(count):
            draws.append(np.reshape([self.seed * a % self.MODULUS for a in self.sites], self.nrow, order="F"))
            self.seed = self.seed * self.stride % self.MODULUS
        return np.stack(draws, -1) / self.MODULUS

    def z2(self):
        x = np.where(self.uniform(6) > 0.5, 1, -1)
        return x[..., ::2] + 1j * x[..., 1::2]

    def gaussian(self, count):
        radius, angle = self.uniform(2 * count)[..., ::2], self.uniform(2 * count)[..., ::2]
        return np.sqrt(-2 * np.log(radius)) * np.exp(2j * np.pi * angle)
