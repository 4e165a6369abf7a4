"""Inputs that take objects between the store and files, and propagators from file to file."""
PROP, FERMION, LINKS = "LatticePropagator", "LatticeFermion", "Multi1dLatticeColorMatrix"


def step(name, object_id=None, object_type=None, file_name=None, **file):
    named_object = object_id and {"object_id": object_id, "object_type": object_type}
    return {"Name": name + "_NAMED_OBJECT", "NamedObject": named_object,
            "File": file_name and {"file_name": file_name, **file}}


def load(object_id, kind, file):
    return step("IBIS_READ", object_id, kind, file)


def keep(object_id, kind, file, volfmt="SINGLEFILE", name="IBIS_WRITE"):
    return step(name, object_id, kind, file, file_volfmt=volfmt)


def rewrite(old, new, volfmt="SINGLEFILE", version=1):
    return {"Name": "QPROPIBIS", "Param": {"version": version},
            "Prop": {"prop_in_file": old, "prop_out_file": new, "prop_out_volfmt": volfmt}}
