/*
 * Checks which messages the design checks give for small schematic pages, and in which order. The
 * helpers build devices, wires and pages from short texts, and messages() runs all checks and
 * keeps only the wording, so an exact list also proves that nothing else was reported. Player and
 * screen are shared by the tests, which spread them into new objects instead of changing them. The
 * last two tests call gapIssues directly, with hand-made gaps in place of a layout.
 */
import { expect, test } from "vitest";
import type {
  DevicePort,
  Direction,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { newPort } from "../../../signals/model/ports/portKinds";
import {
  builtInStandards,
  defaultStandards,
} from "../../../signals/model/standards/defaultStandards";
import { newDeviceCopy } from "../devices/deviceCopies";
import { newSchematicPage } from "../pages/schematicPages";
import { allDesignChecks, gapIssues } from "./designChecks";
import { checkCounts } from "./designIssues";

/** Jacks as "format direction", with the ids "<device>-1", "<device>-2" and so on. */
function device(id: string, role: string, ...jacks: string[]): SchematicDevice {
  // For the id "Player", the jack "sdi out" in second place becomes the port "Player-2", named
  // "Jack 2", with format "sdi" and direction "out".
  const ports = jacks.map((jack, index): DevicePort => {
    const [format = "", direction] = jack.split(" ");
    const name = `Jack ${index + 1}`;
    return {
      id: `${id}-${index + 1}`,
      ...newPort({ name, format, direction: direction as Direction }, builtInStandards),
    };
  });
  return { id, productId: "custom", role, label: id, position: { x: 0, y: 0 }, ports };
}

/**
 * The device is read from the port id up to the first hyphen, so "Screen-4" lies on "Screen", and
 * device ids used with this helper can't contain a hyphen. The given fields are spread last and
 * win over the defaults.
 */
function wire(id: string, from: string, to: string, fields: Partial<SchematicLink> = {}) {
  const end = (portId: string) => ({ deviceId: portId.split("-")[0] ?? "", portId });
  const ends = { from: end(from), to: end(to) };
  return { id, ...ends, signal: "video", format: "hdmi", renderMode: "line" as const, ...fields };
}

function page(
  devices: SchematicDevice[],
  links: SchematicLink[] = [],
  id = "p1",
): SchematicDocument {
  // The id comes after the spread, so it replaces the one of the new page. Pages in one test need
  // different ids, because issues are sorted by them.
  return { ...newSchematicPage(), id, devices, links };
}

function messages(pages: SchematicDocument[], standards = defaultStandards()): string[] {
  const devices = pages.flatMap((entry) => entry.devices);
  return allDesignChecks(pages, standards, devices).map(({ message }) => message);
}

const player = device("Player", "source", "hdmi out", "sdi out", "speaker out");
/**
 * Wires in the tests rely on these places: 1 and 2 take video, 3 is power and 4 is the loudspeaker
 * jack.
 */
const screen = device("Screen", "display", "hdmi in", "hdmi in", "power in", "speaker in");

test("a page without faults has no issues, nor has a wire to another page", () => {
  const links = [wire("w", "Player-1", "Screen-1", { renderMode: "tag" })];
  expect(messages([page([player], links), page([screen], links, "p2")])).toEqual([]);
});

test("a wire is faulty once the device at its end on another page has lost the jack", () => {
  // The same page object is checked twice while only the other page differs, so an answer kept for
  // it must not be given again once Screen has changed. Screen has no wires on its own page, which
  // is why the test looks for one message and not for the whole list.
  const main = page([player], [wire("w", "Player-1", "Screen-1")]);
  const fault = "A wire points at a device or port that no longer exists (Player → Screen).";
  expect(messages([main, page([screen], [], "p2")])).not.toContain(fault);
  expect(messages([main, page([{ ...screen, ports: [] }], [], "p2")])).toContain(fault);
});

test("errors come first, then warnings, each in the order of its rule", () => {
  const standards = defaultStandards();
  const hdmi = standards.formats.find(({ id }) => id === "hdmi");
  if (hdmi) hdmi.cable = { maxLengthFt: 50 };
  const links = [
    wire("long", "Player-1", "Screen-1", { cableId: "V-001", lengthFt: 75.5 }),
    wire("forced", "Player-2", "Screen-2", { cableId: "V-001", forced: true }),
  ];
  // The page "p2" is handed in first, yet its warnings come last, since the order follows the page
  // id. Player is wired on "p1" but still has no wires on "p2", because a page only counts its
  // own.
  const pages = [page([player, device("Spare", "dsp")], [], "p2"), page([player, screen], links)];
  expect(messages(pages, standards)).toEqual([
    "Cable V-001 is used by 2 wires.",
    "Player Jack 2 → Screen Jack 2: SDI does not meet HDMI.",
    "V-001 runs 75.5 ft, over the 50 ft limit for Video · HDMI.",
    "Player has no wires.",
    "Spare has no wires.",
  ]);
  // Spare is missing from the list of devices on purpose: the devices of the pages are known in
  // any case, so the counts stay at 2 and 3.
  const issues = allDesignChecks(pages, standards, [player, screen]);
  expect(checkCounts(issues)).toEqual({ errors: 2, warnings: 3 });
  expect(issues[0]).toMatchObject({ deviceIds: ["Player", "Screen"], linkIds: ["long", "forced"] });
});

test("each page is checked by itself: what another one has is no fault", () => {
  const numbered = { cableId: "V-001", format: "hdmi" };
  const copy = newDeviceCopy(screen, "Second", { x: 0, y: 0 });
  const at = (id: string, ipAddress: string) => ({
    ...device(id, "source", "hdmi out"),
    ipAddress,
  });
  const plant = [at("A", "10.0.0.1"), at("B", "DHCP"), screen];
  // C and D share an address although one is typed with "/24". A on the other page has it too but
  // is not counted, so the message says 2 and not 3. The copy of the screen goes by the name of
  // its original.
  const room = [at("C", "10.0.0.1/24"), at("D", "10.0.0.1"), copy];
  const wires = [wire("w1", "A-1", "Screen-1", numbered), wire("w2", "B-1", "Screen-2")];
  expect(messages([page(plant, wires), page(room, [], "p2")])).toEqual([
    "IP address 10.0.0.1 is used by 2 devices.",
    ...["C", "D", "Screen"].map((name) => `${name} has no wires.`),
  ]);
  // Both new wires end at the same jack with the same number. The wire w1 on the first page also
  // has V-001, and the count is still 2.
  const others = [wire("w3", "C-1", "Second-1", numbered), wire("w4", "D-1", "Second-1", numbered)];
  expect(messages([page(plant, wires), page(room, others, "p2")])).toEqual([
    "Cable V-001 is used by 2 wires.",
    "IP address 10.0.0.1 is used by 2 devices.",
    "Screen Jack 1 has 2 cables.",
  ]);
});

test("loudspeakers are chained, also from one that was turned", () => {
  const amplifier = device("Amp", "amplifier", "speaker out", "speaker out");
  const turned = device("Box", "speaker", "speaker out");
  const fields = { format: "speaker", signal: "speaker" };
  // Two wires meet at Screen-4 without a complaint about 2 cables, as it is a loudspeaker jack.
  // Box is still reported, because its only wired jack is an output.
  const links = [wire("w1", "Amp-1", "Screen-4", fields), wire("w2", "Box-1", "Screen-4", fields)];
  expect(messages([page([amplifier, turned, screen], links)])).toEqual([
    "Box has no signal arriving on an input — only power or outputs are wired.",
  ]);
});

test("jacks are held against the standards, but not the empty places of a plate", () => {
  const [jack] = player.ports as [DevicePort];
  const odd = { ...jack, signal: "intercom", connector: "foo" };
  // Has an empty signal, which no standard knows, and would be reported if the blank format did
  // not end the check first.
  const empty = { ...jack, id: "Player-9", signal: "", format: "blank" };
  const links = [wire("w", "Player-1", "Screen-1")];
  // The connector comes before the signal because issues are sorted by id, and "unknown-connector"
  // precedes "unknown-signal-class".
  expect(messages([page([{ ...player, ports: [odd, empty] }, screen], links)])).toEqual([
    "Player Jack 1 uses connector “foo”, which is not in this project's standards.",
    "Player Jack 1 uses signal “intercom”, which is not in this project's standards.",
  ]);
});

test("a screen needs a signal, not just power or an output", () => {
  const mains = device("Mains", "source", "power out");
  // Screen-3 is the power jack, so the screen is wired and an input is in use, but no signal
  // arrives.
  const links = [wire("w", "Mains-1", "Screen-3", { format: "power", signal: "power" })];
  expect(messages([page([mains, screen], links)])).toEqual([
    "Screen has no signal arriving on an input — only power or outputs are wired.",
  ]);
});

test("a two-way jack brings a signal, whichever end its wire was started at", () => {
  const soundbar = device("Soundbar", "speaker", "dante bidirectional");
  const network = device("Switch", "network", "ethernet bidirectional");
  const [jack] = soundbar.ports as [DevicePort];
  // The jack is stored as an output and the wire starts at it, yet the soundbar must count as
  // receiving.
  const wired = { ...soundbar, ports: [{ ...jack, direction: "out", facesPeer: true } as const] };
  const link = wire("w", "Soundbar-1", "Switch-1", { format: "dante", signal: "audio" });
  expect(messages([page([wired, network], [link])])).toEqual([]);
});

test("a device without a label is called by its id", () => {
  const named = (id: string, label: string) => ({ ...device(id, "display"), label });
  expect(messages([page([named("a", ""), named("b", "LG"), named("c", "LG")])])).toEqual([
    "TV-1 has no wires.",
    "LG has no wires.",
    "LG has no wires.",
  ]);
});

test("wires that lost an end say which", () => {
  // The undefined end stands after the spread, so it replaces the one that wire() made from the
  // empty text.
  const open = { ...wire("b", "Player-2", ""), to: undefined };
  const portable = { ...wire("c", "Player-3", ""), to: undefined, portable: true };
  expect(messages([page([player], [wire("a", "Player-1", "Gone-1"), open, portable])])).toEqual([
    "A wire points at a device or port that no longer exists (Player → Gone).",
    "A wire points at a device or port that no longer exists (Player → ?).",
    "A portable cable is missing its connector (Player).",
  ]);
});

test("a tag without room is called by its letter", () => {
  const links = [wire("w1", "Player-1", "Screen-1", { renderMode: "tag", tag: "BL" })];
  const crowdedGap = { key: "flag w1", depth: 2, lanes: 1, wires: ["w1"], flagOf: "w1" };
  expect(gapIssues(page([player, screen], links), [{ crowdedGap }])).toMatchObject([
    { message: "The tag “BL” can't be read: it lies on a device, a wire or another tag." },
  ]);
});

test("a crowded gap is reported once, with its wires in page order", () => {
  const links = [wire("w1", "Player-1", "Screen-1"), wire("w2", "Player-2", "Screen-2")];
  // The depth is 4 while two wires are listed: the number in the message is the depth of the gap,
  // not the length of the list.
  const crowdedGap = { key: "v1", depth: 4, lanes: 3, wires: ["w2", "w1"] };
  const issues = gapIssues(page([player, screen], links), [{ crowdedGap }, {}, { crowdedGap }]);
  expect(issues).toEqual([
    expect.objectContaining({
      id: "gap-too-narrow:v1",
      message:
        "Gap too narrow for 4 wires side by side: it has room for 3, so some are drawn on top of each other.",
      linkIds: ["w1", "w2"],
      deviceIds: ["Player", "Screen"],
    }),
  ]);
});
