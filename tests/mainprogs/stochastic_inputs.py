"""Inputs of the stochastic measurements, and their operator files in numpy."""
from object_files import contents
from program import *


def gauss(width, j_decay):
    return {"wvf_kind": "GAUGE_INV_GAUSSIAN", "wvf_param": width, "wvfIntPar": 3, "no_smear_dir": j_decay}


def solution(name, source_group, invert=inverter()):
    """Leaves the solution in the file name, and its source in name.eta."""
    return [{**source(name + ".eta", **source_group), "Name": "MAKE_SOURCE_FERM"}, save(name + ".eta", "LatticeFermion"),
            {**propagator(name + ".eta", name, invert=invert), "Name": "PROPAGATOR_FERM"}, save(name, "LatticeFermion")]


def dilution(seed, j_decay, t_source, **masks):
    return {"version": 1, "SourceType": "RAND_DILUTE_ZN_SOURCE", "ran_seed": {"Seed": elems((seed, 2, 3, 4))}, "N": 4,
            "j_decay": j_decay, "t_source": t_source, "spatial_mask_size": (1, 1, 1), "spatial_mask": elems([(0, 0, 0)]),
            "color_mask": (0, 1, 2), "spin_mask": (0, 1, 2, 3), **masks}


def stochastic(name, param, file, lines):
    return measurement(name, param, Prop={"operator_file": file, "operator": [{"soln_files": elems(l)} for l in lines]})


def baryon(file, lines, mom2_max=0, **operator):
    none = {"wvf_kind": "NONE"}
    operator = {"version": 2, "BaryonOperatorType": "NUCLEON", "SourceQuarkSmearing": none, "SinkQuarkSmearing": none,
                "LinkSmearing": {"LinkSmearingType": "NONE"}, **operator}
    return stochastic("STOCH_BARYON", {"version": 2, "mom2_max": mom2_max, "BaryonOperator": operator}, file, lines)


def ends(j_decay, at_source=None, at_sink=None):
    """Points, or shells with these smearings."""
    def end(side, smearing):
        kind = ("SHELL_" if smearing else "POINT_") + side.upper()
        return {side: {"version": 2, side + "Type": kind, "j_decay": j_decay, "SmearingParam": smearing}}
    return {"SourceSmearing": {"version": 6, **end("Source", at_source)},
            "SinkSmearing": {"version": 5, **end("Sink", at_sink)}}


def meson(file, lines, smearings, mom2_max=0):
    return {**stochastic("STOCH_MESON", {"version": 1, "mom2_max": mom2_max}, file, lines), **smearings}


def operator_file(path):
    """The file's document; the documents of the source and the sink; their numbers."""
    about, *records = contents(path)
    assert len(records) == 6
    return (ElementTree.fromstring(about), [ElementTree.fromstring(text) for text in records[0::3]],
            [np.frombuffer(data, ">c16").astype(complex) for data in records[1::3]])
