"""SCHROEDINGER_FUNCTIONAL_PCAC: against closed forms, and against the inverse of the dense Wilson matrix."""
from dense_fields import *
from three_point import contents, matrices

MASS = 0.3
PAGE = (ROOT / "docs/schroedinger_functional.md").read_text()
PAGE_INPUTS = re.findall(r"```xml\n<elem>(.*?)</elem>\n```", PAGE, re.S)


def boundary(kind="TRIVIAL", j=3, extent=1, theta=(0, 0, 0)):
    return {"FermBC": f"SCHROEDINGER_{kind}_FERMBC", "SchrPhiMult": 1, "decay_dir": j, "loop_extent": extent, "theta": theta}


def pcac(name="WILSON", j=3, x0=4, y0=1, gauge_id=GAUGE, ZV=True, ZA=True, extent=1, bc_dir=None, invert=inverter(), **params):
    bc = boundary(j=j if bc_dir is None else bc_dir, extent=extent)
    param = propagator("", "", action(name, **{"FermionBC": bc, **params}), invert)["Param"]
    return {**measurement("SCHROEDINGER_FUNCTIONAL_PCAC", param, gauge_id=gauge_id),
            "SFpcac": {"decay_dir": j, "ZVfactP": ZV, "ZAfactP": ZA, "x0": x0, "y0": y0}}


def by_hand(u, j, insertions):
    """For each (x0, y0) the numbers of the output by their paths, from all twelve columns of every quark."""
    shape = u.shape[:4]
    t, Lt, V = np.indices(shape)[3 - j], shape[3 - j], np.prod(shape)
    on = lambda n: (t == n)[..., None, None]
    U = color(np.where(on(Lt - 1), np.eye(3), u[..., j, :, :]))
    site, M = np.arange(V).reshape(shape), np.zeros((V, 12, V, 12), complex)
    for mu in range(4):
        link, g, there = color(u[..., mu, :, :]).reshape(V, 12, 12), spin(Gamma[1 << mu]), ahead(site, mu).ravel()
        M[site.ravel(), :, there] -= (link - g @ link) / 2
        M[there, :, site.ravel()] -= (adj(link) + g @ adj(link)) / 2
    free = np.repeat(((t > 0) & (t < Lt - 1)).ravel(), 12)
    inverse = np.linalg.inv((M.reshape(12 * V, -1) + (4 + MASS) * np.eye(12 * V))[np.ix_(free, free)])

    def solve(source):
        H = np.zeros((12 * V, 12), complex)
        H[free] = inverse @ source.reshape(-1, 12)[free]
        return H.reshape(source.shape)

    mean = lambda density: np.array([density[t == n].mean().real for n in range(Lt)])
    one, gj, g5 = (spin(Gamma[n]) for n in (0, 1 << j, 15))
    Hb, Hf = solve(on(Lt - 2) * (one - gj) / 2 @ U), solve(ahead(on(0) * (one + gj) / 2 @ adj(U), j, -1))
    (fPb, fAb), (fPf, fAf) = ((mean(tr(adj(H) @ H)), -mean(tr(adj(H) @ gj @ H))) for H in (Hb, Hf))
    K = ((one + gj) @ adj(U) @ Hf)[t == Lt - 2].mean(0)
    closed, f_1 = lambda S: mean(tr(adj(Hb @ g5 @ K) @ S)), tr(adj(K) @ K).real / 2
    for x0, y0 in insertions:
        S = [solve(on(n) * gj @ g5 @ Hf) for n in (x0, y0)] + [solve((1.0 * on(n + 1) - on(n - 1)) * g5 @ Hf) for n in (x0, y0)]
        p, a, d = [closed(s) for s in S], [closed(gj @ s) for s in S], lambda f, n: f[n + 1] - f[n - 1]
        ZA = {"f_1": f_1, "f_AA": a[0][y0] - a[1][x0], "f_AP_PA": (d(p[1], x0) - d(p[0], y0) + a[2][y0] - a[3][x0]) / 2,
              "f_PP": (d(p[3], x0) - d(p[2], y0)) / 4, "fd_AA": fAb[y0] * fAf[x0] - fAb[x0] * fAf[y0],
              "fd_AP_PA": (d(fPb, y0) * fAf[x0] + fAb[y0] * d(fPf, x0) - fAb[x0] * d(fPf, y0) - d(fPb, x0) * fAf[y0]) / 2,
              "fd_PP": (d(fPb, y0) * d(fPf, x0) - d(fPb, x0) * d(fPf, y0)) / 4}
        yield {"PCAC_measurements/elem[1]/pseudo_prop": fPb[::-1], "PCAC_measurements/elem[1]/axial_prop": -fAb[::-1],
               "PCAC_measurements/elem[2]/pseudo_prop": fPf, "PCAC_measurements/elem[2]/axial_prop": fAf,
               "ZV_measurements/f_1": [f_1], "ZV_measurements/vector_corr": closed(g5 @ gj @ Hf),
               **{"ZA_measurements/" + name: [value] for name, value in ZA.items()}}


class SchroedingerFunctional(ProgramTest):
    def test_free_quarks(self):
        actions = [pcac("WILSON"), pcac("UNPRECONDITIONED_WILSON"), pcac("CLOVER", clovCoeff=1.3),
                   pcac("UNPRECONDITIONED_CLOVER", clovCoeff=1.3)]
        run = self.kestrel(actions, pcac(extent=2, ZV=False), {**pcac(ZV=False, ZA=False, x0=0), "xml_file": "own.xml"},
                           nrow=(2, 2, 2, 8), cfg_type="UNIT")
        falling = 6 * (1 + MASS) ** (-2.0 * np.arange(1, 8))
        for n in range(len(actions)):
            for direction in run[n].find("sfpcac/PCAC_measurements"):
                self.assertClose(numbers(direction, "pseudo_prop"), [0, *falling[:6], 0])
                self.assertClose(numbers(direction, "axial_prop"), [0, *-falling[:6], 0])
            self.assertClose(number(run[n], "sfpcac/ZV_measurements/f_1"), 2 * falling[5])
            self.assertSameOutput(run[n].find("sfpcac"), run[0].find("sfpcac"))
        for direction in run[4].find("sfpcac/PCAC_measurements"):
            self.assertClose(numbers(direction, "pseudo_prop"), [0, 0, *falling[:4], 0, 0])

        self.assertEqual([run[5].tag, *(child.tag for child in run[5])], ["propagator", "update_no", "xml_file"])
        own = ElementTree.parse(self.folder / "own.xml").getroot()
        self.assertEqual([own.tag, *(child.tag for child in own.find("sfpcac"))], ["SFpcac", "PCAC_measurements", "Relaxation_Iterations"])

    def test_rough_field(self):
        """x0 - y0 of 1 and 2 make the two insertions share slices."""
        insertions = (4, 1), (3, 2), (3, 1)
        for name, nrow, j, grids in (("WILSON", (2, 2, 2, 6), 3, [(1, 1, 1, 3)]), ("WILSON", (2, 6, 4, 2), 1, [(1, 1, 2, 2)]),
                                     ("UNPRECONDITIONED_WILSON", (2, 2, 2, 7), 3, [])):
            u = su3(nrow, 4, seed=1)
            run = self.run_on_grids(stored(self.folder, "u", u), [pcac(name, j, x0, y0, "u") for x0, y0 in insertions], nrow=nrow, grids=grids)
            for n, expected in enumerate(by_hand(u, j, insertions)):
                for path, value in expected.items():
                    with self.subTest(path, nrow=nrow, insertion=insertions[n]):
                        self.assertClose(numbers(run[n + 1], "sfpcac/" + path), value, 1e-7)

    def test_time_along_any_direction(self):
        """The same field, with its axes exchanged."""
        u, cases = su3((4, 4, 4, 4), 4, seed=5), []
        for j in range(4):
            order = [3 if mu == j else j if mu == 3 else mu for mu in range(4)]
            cases += [stored(self.folder, f"u{j}", u.swapaxes(0, 3 - j)[..., order, :, :]), pcac(j=j, x0=2, gauge_id=f"u{j}")]
        run = self.kestrel(cases, nrow=(4, 4, 4, 4))
        for n in 1, 3, 5:
            self.assertSameOutput(run[n].find("sfpcac"), run[7].find("sfpcac"), 1e-7, floor=0)

    def test_half_of_the_columns_give_all(self):
        """Every action, kind of boundary and direction, against PROPAGATOR on the twelve columns of the same sources."""
        wilson = action("UNPRECONDITIONED_WILSON", FermionBC=None, Mass=-1)
        cases = [("WILSON", "DIRICHLET", 0, {}), ("UNPRECONDITIONED_WILSON", "DIRICHLET", 2, {}),
                 ("CLOVER", "NONPERT", 2, {"clovCoeff": 1.2}), ("UNPRECONDITIONED_CLOVER", "CHROMOMAG", 3, {"clovCoeff": 1.2}),
                 ("PARWILSON", "COUPLING", 1, {"H": 0.2}), ("UNPRECONDITIONED_PARWILSON", "TRIVIAL", 0, {"H": 0.2}),
                 ("UNPRECONDITIONED_HAMBER-WU", "NONPERT", 3, {"u0": 0.9}), ("SLIC", "NONPERT", 3, {"clovCoeff": 1.2}),
                 ("OVERLAP_PARTIAL_FRACTION_4D", "TRIVIAL", 1, {"RatPolyDeg": 4, "ApproxMin": 0.5, "ApproxMax": 7, "IsChiral": False,
                                                                "InnerSolve": {"RsdCG": 1e-10, "MaxCG": 500}})]
        record = xml({"MakeSource": {"version": 1, "PropSource": point_source("")["Param"], "Config_info": "<none/>"}})
        for name, kind, j, params in cases:
            extent = 2 if kind == "DIRICHLET" else 1  # with 1 its sources vanish
            nrow = [2 + 2 * extent if mu == j else 4 for mu in range(4)]
            bc = {"FermionBC": boundary(kind, j, extent, theta=(0.1, 0.2, 0.3))}
            state = {"Name": "SLIC_FERM_STATE", "rho": 0.1, "n_smear": 1, **bc} if name == "SLIC" else {"Name": "SIMPLE_FERM_STATE", **bc}
            params = {**params, **bc, "FermState": state, "AuxFermAct": {**wilson, **bc}, "invert": inverter(1e-9)}
            measured = pcac(name, j, ZA=False, **params)
            links = save("links")
            links["NamedObject"]["object_type"] = "Multi1dLatticeColorMatrix"
            run = self.kestrel(measured, measurement("APPLY_FERM_STATE", {"version": 1, "FermState": state}, output_id="links"),
                               links, nrow=nrow)

            t, gj = np.indices(nrow[::-1])[3 - j], spin(Gamma[1 << j])
            U = color(np.frombuffer(contents(self.folder / "links")[2], ">c16").reshape(*t.shape, 4, 3, 3)[..., j, :, :])
            below = ahead((t == extent - 1)[..., None, None] * (np.eye(12) + gj) / 2 @ adj(U), j, -1)
            self.kestrel(stored(self.folder, "below", below, record), {**propagator("below", "Hf"), "Param": measured["Param"]},
                         save("Hf"), nrow=nrow)
            Hf = matrices(contents(self.folder / "Hf")[2], *t.shape)
            K = ((np.eye(12) + gj) @ adj(U) @ Hf)[t == extent + 1].mean(0)
            with self.subTest(name):
                self.assertClose(numbers(run[0], "sfpcac/PCAC_measurements/elem[2]/axial_prop"),
                                 [-tr(adj(Hf) @ gj @ Hf)[t == n].mean().real for n in range(nrow[j])], 1e-6)
                self.assertClose(number(run[0], "sfpcac/ZV_measurements/f_1"), tr(adj(K) @ K).real / 2, 1e-6)

    def test_theta_reaches_the_quarks_through_the_clover_term_only(self):
        run = self.kestrel([pcac(name, ZA=False, ZV=False, clovCoeff=1, FermionBC=boundary(theta=(theta, 0, 0)))
                            for name in ("WILSON", "CLOVER") for theta in (0, 0.2)], nrow=(2, 2, 2, 6))
        fP = [numbers(run[n], "sfpcac/PCAC_measurements/elem[2]/pseudo_prop") for n in range(4)]
        self.assertClose(fP[0], fP[1])
        self.assertGreater(abs(fP[2][1] / fP[3][1] - 1), 1e-3)

    def test_recipe_of_the_manual(self):
        measured = PAGE_INPUTS[0].replace("WILSON", "UNPRECONDITIONED_WILSON").replace("<x0>5", "<x0>4")
        run = self.kestrel([measured.replace("<Mass>0.1", f"<Mass>{mass}") for mass in (0, 0.01)], nrow=(2, 2, 2, 7), cfg_type="UNIT")
        for n, expected in enumerate([(0, 1, 1, 1), (0.00995, 1.01, 0.92, 1.03)]):
            value = lambda path: numbers(run[n], "sfpcac/" + path)
            f_P, f_A = (value(f"PCAC_measurements/elem[direction='1']/{name}_prop") for name in ("pseudo", "axial"))
            f_1, f_AA, fd_AA = (value("ZA_measurements/" + name)[0] for name in ("f_1", "f_AA", "fd_AA"))
            self.assertClose([(f_A[4] - f_A[2]) / 4 / f_P[3], f_1 / value("ZV_measurements/vector_corr")[3],
                              (f_1 / (f_AA + fd_AA)) ** 0.5, (f_1 / f_AA) ** 0.5], expected, 0.003 if n else 1e-9)

    def test_twist_of_the_manual(self):
        """It is a phase on every link, and unit links with the same phase on the boundaries have no clover term."""
        nrow, theta = (2, 2, 4, 5), [float(x) for x in re.search("`<theta>(.*)</theta>`", PAGE)[1].split()]
        phase = np.exp(2j * np.pi * np.array([*theta, 0]) / nrow)[:, None, None]
        unit = np.broadcast_to(np.eye(3, dtype=complex), (*nrow[::-1], 4, 3, 3))
        for name, u in ("WILSON", su3(nrow, 4, seed=4)), ("CLOVER", unit):
            measured = pcac("UNPRECONDITIONED_" + name, x0=2, gauge_id="twisted", clovCoeff=1, FermionBC=boundary(theta=theta))
            run = self.kestrel(stored(self.folder, "u", u), PAGE_INPUTS[1].replace(GAUGE, "u"), measured, nrow=nrow)
            for path, value in next(by_hand(phase * u, 3, [(2, 1)])).items():
                with self.subTest(path, action=name):
                    self.assertClose(numbers(run[2], "sfpcac/" + path), value, 1e-7)

    def test_gauge_invariance(self):
        """Under rotations that leave the boundaries alone."""
        nrow = (2, 2, 4, 6)
        u, g = su3(nrow, 4, seed=2), su3(nrow, seed=3)
        g[0] = g[-1] = np.eye(3)
        run = self.kestrel(stored(self.folder, "u", u), stored(self.folder, "gu", transformed(u, g)),
                           [pcac("CLOVER", gauge_id=links, clovCoeff=1) for links in ("u", "gu")], nrow=nrow)
        self.assertSameOutput(run[2].find("sfpcac"), run[3].find("sfpcac"), 1e-7, floor=0)

    def test_iterations_are_those_of_all_columns(self):
        three = inverter(RsdCG=0, MaxCG=3)
        run = self.kestrel(pcac(ZA=False, invert=three), pcac(invert=three), nrow=(2, 2, 2, 6))
        self.assertEqual([number(run[n], "sfpcac/Relaxation_Iterations/ncg_had") for n in (0, 1)], [24 * 3, 72 * 3])

    def test_refusals(self):
        failed = "SCHROEDINGER_FUNCTIONAL_PCAC: caught exception with fermion action: "
        self.refuses([
            (failed + "Factory error: unknown identifier: id = WILSEN", [pcac("WILSEN")]),
            ("SCHROEDINGER_FUNCTIONAL_PCAC: caught dynamic cast error", [pcac(FermionBC=action()["FermionBC"])]),
            (failed + "Factory error: unknown identifier: id = GUESS", [pcac(invert=inverter(invType="GUESS"))]),
            ("sfpcac: Z_A computation requires x0 > y0: x0,y0=2 2", [pcac(x0=2, y0=2)]),
            ("requires 1 <= y0 < x0 <= 4: x0,y0=5 1", [pcac(x0=5)]),
            ("requires 1 <= y0 < x0 <= 4: x0,y0=4 0", [pcac(y0=0)]),
            ("decay_dir should be a direction from 0 to 3 but is 4", [pcac(j=4, bc_dir=3)]),
            ("decay_dir is 3 but that of the boundary condition is 2", [pcac(bc_dir=2)]),
            ("no slice is left between the boundaries of direction 2", [pcac(j=2, extent=2, ZA=False)]),
        ], nrow=(2, 2, 4, 6))


main()
