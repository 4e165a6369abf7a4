"""The mistakes that can be made with any measurement, made with the first example of each: the run ends and says why."""
import copy

from program import *

EXAMPLES = {}
for example in sorted((ROOT / "examples").glob("*.xml")):
    root = ElementTree.parse(example).getroot()
    for entry in root.findall("Param/InlineMeasurements/elem"):
        EXAMPLES.setdefault(entry.findtext("Name").strip(), (entry, root.findtext("Param/nrow")))


def changed(change, *before):
    """(name, input) of the measurements that the change applies to, each alone but for what goes before."""
    for name, (entry, nrow) in EXAMPLES.items():
        entry = copy.deepcopy(entry)
        if change(entry):
            text = document(*before, {"MEASUREMENT": ""}, nrow=nrow, cfg_type="UNIT")
            yield name, text.replace("<elem><MEASUREMENT></MEASUREMENT>\n</elem>", ElementTree.tostring(entry, "unicode"))


def set_texts(path, text):
    def change(entry):
        for element in entry.findall(path):
            element.text = text
        return entry.find(path) is not None
    return change


def without_named_objects(entry):
    group = entry.find("NamedObject")
    if group is not None:
        entry.remove(group)
    return group is not None


def quarks_are(object_id):
    """In the measurements that take propagators from the store."""
    quarks = re.compile(r"prop_id|\w+prop_ids?|prop_ids|sink_ids|first_id|second_id|FrwdPropId")

    def change(entry):
        groups = [e for e in entry.findall("NamedObject//*") if quarks.fullmatch(e.tag)]
        for element in (e for group in groups for e in group.iter() if not len(e)):
            element.text = object_id
        return groups and entry.find("NamedObject/source_id") is None
    return change


class EveryMeasurement(ProgramTest):
    def all_end_with(self, pattern, inputs, at_least):
        inputs = list(inputs)
        self.assertGreaterEqual(len(inputs), at_least)
        for name, text in inputs:
            with self.subTest(name):
                run = self.start(text)
                self.assertEqual(run.status, 1, str(run))
                self.assertRegex(run.errors, pattern)

    def test_without_its_ids(self):
        self.all_end_with("did not return unique node|Failed to match", changed(without_named_objects), 40)

    def test_of_an_unknown_version(self):
        any_version = "RITZ_KS_HERM_WILSON", "SPECTRUM_S"
        inputs = [case for case in changed(set_texts("Param/version", "99")) if case[0] not in any_version]
        self.all_end_with("(?i)99|version", inputs, 25)

    def test_on_an_unknown_gauge_field(self):
        self.all_end_with("unknown id = nothing", changed(set_texts("NamedObject/gauge_id", "nothing")), 30)

    def test_on_a_source_in_place_of_the_gauge_field(self):
        self.all_end_with("cast", changed(set_texts("NamedObject/gauge_id", "quark"), point_source("quark")), 30)

    def test_on_unknown_quarks(self):
        self.all_end_with("unknown id = nothing", changed(quarks_are("nothing")), 12)

    def test_on_the_gauge_field_in_place_of_quarks(self):
        self.all_end_with("cast", changed(quarks_are(GAUGE)), 12)

    def test_copied_without_another_file(self):
        files = {"BAR3PTFN": "bar3ptfn_file", "QQQ": "qqq_file", "QQBAR": "qqbar_file", "QQQ_NUCNUC": "qqq_file",
                 "NPR_VERTEX": "file_name", "STOCH_MESON": "operator_file", "STOCH_BARYON": "operator_file",
                 "BUILDING_BLOCKS": "BBFileNamePattern", "NOISY_BUILDING_BLOCKS": "BBFileNamePattern"}
        for name, text in changed(lambda entry: entry.findtext("Name").strip() in files):
            entry = re.search("<elem>.*</elem>(?=\\s*</InlineMeasurements>)", text, re.S)[0]
            element = files.pop(name)
            self.refuses([(f"is the {element} of elem[1]", text.replace(entry, 2 * entry))])
        self.assertEqual(files, {})


main()
