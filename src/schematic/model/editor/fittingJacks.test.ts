/*
 * Holds the jacks offered for a wire in hand against the rules that decide whether a wire can be
 * made or moved. Both tests share one scene, whose two wires are laid before page, context and
 * geometry are derived from it, so that some jacks are already in use.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { schematicLayoutContext } from "../devices/deviceLookups";
import { pageGeometry } from "../geometry/pageGeometry";
import { editedSchematicPage } from "../pages/schematicPages";
import { checkRewireEnd } from "../wires/rewiring";
import { linkPortsById, proposeLink } from "../wires/wireEdits";
import { fittingJacks, type WireInHand } from "./fittingJacks";

const scene = sceneWithDevices(
  roleDevice("S", "source"),
  roleDevice("X", "switcher", { x: 300, y: 0 }),
  roleDevice("D", "display", { x: 600, y: 0 }),
  roleDevice("A", "amplifier", { x: 300, y: 300 }),
  roleDevice("L", "speaker", { x: 600, y: 300 }),
);
linkPortsById(scene, { from: jack("S", "p1"), to: jack("X", "p1") });
linkPortsById(scene, { from: jack("A", "p2"), to: jack("L", "p1") });
const page = editedSchematicPage(scene);
const context = schematicLayoutContext(scene);
const geometry = pageGeometry(page);
const allJacks = page.devices.flatMap(({ id, ports }) =>
  ports.map((port) => ({ deviceId: id, portId: port.id })),
);
/**
 * A jack is offered once for each side that fits, but only its port matters here.
 */
const offered = (wire: WireInHand) => [
  ...new Set(fittingJacks(wire, geometry, context).map(({ portId }) => portId)),
];

test("the jacks on offer are those that a press would wire", () => {
  for (const from of allJacks) {
    for (const force of [false, true]) {
      // The order counts too: both lists go through the devices of the page and their ports in
      // turn.
      const wired = allJacks.filter((to) => {
        const proposal = proposeLink(scene, { from, to, force });
        return to.deviceId !== from.deviceId && proposal && "candidate" in proposal;
      });
      expect(offered({ from, force }), `${from.portId}, force ${force}`).toEqual(
        wired.map(({ portId }) => portId),
      );
    }
  }
});

test("a moved wire end may go back to its own jack, and to all others that take it", () => {
  const [link] = page.links;
  if (!link?.to) throw new Error("No wire");
  // The wire's own jack is let in by name, without asking the rewiring check.
  const targets = allJacks.filter(
    ({ deviceId, portId }) =>
      deviceId !== "S" &&
      (portId === "X-p1" ||
        checkRewireEnd(link, { end: "to", target: { deviceId, portId } }, context).state ===
          "allowed"),
  );
  // The end at S stays put; naming the moved wire keeps it from blocking the jack it already
  // holds.
  const wire = { from: link.from, force: false, movedLinkId: link.id };
  expect(offered(wire)).toEqual(targets.map(({ portId }) => portId));
});
