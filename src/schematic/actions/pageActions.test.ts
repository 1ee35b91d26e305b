/*
 * Runs the page and version actions against the real editor store and checks the scene that comes
 * out of them. Before each test, one setup loads two devices on one page, joins them with two
 * wires, adds a loan cable with a typed number and draws a rectangle. The tests then duplicate
 * that page, renumber it, or open an older version and work on from there. The helpers read the
 * active page, so the page or version that was opened last decides what an expectation sees.
 */
import { beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import { editorStore } from "../../store/editorStore";
import { deviceRefIds } from "../model/devices/deviceLabels";

/**
 * Kept as a function, because a state that was read once would not show later commits.
 */
const store = editorStore.getState;
const page = () => store().scene.schematic;
const numbers = () => page()?.links.map(({ cableId }) => cableId);

beforeEach(() => {
  store().loadScene(sceneWithDevices(roleDevice("X", "switcher"), roleDevice("D", "display")));
  // The order of these steps fixes the order of the wires, and with it the result of `numbers()`:
  // "V-001", "N-001", then "Loan 3".
  store().linkSchematicPorts(jack("X", "p5"), jack("D", "p2"));
  store().linkSchematicPorts(jack("X", "p6"), jack("D", "p3"));
  const cable = store().addPortableCable(jack("X", "p4"), { x: 300, y: 0 }) ?? "";
  store().setSchematicLinkCableId(cable, "Loan 3");
  store().addSchematicAnnotation({ type: "rect", x: 0, y: 0, w: 50, h: 50 });
});

test("a duplicated page is a system of its own, with new cable numbers", () => {
  store().addSchematicDocument({ name: "Copy", seedFromActive: true });
  const [first, copy] = store().scene.schematicDocuments ?? [];
  expect(copy).toMatchObject({
    name: "Copy",
    devices: [{ role: "switcher" }, { role: "display" }],
  });
  expect(copy?.annotations).toHaveLength(1);
  // Ids of devices, jacks, wires and annotations of both pages go into one list. A single id that
  // the copy shares with its original makes the set smaller than the list.
  const ids = [first, copy].flatMap((doc) => [
    ...(doc?.devices ?? []).flatMap(({ id, ports }) => [id, ...ports.map((port) => port.id)]),
    ...(doc?.links ?? []).map(({ id }) => id),
    ...(doc?.annotations ?? []).map(({ id }) => id),
  ]);
  expect(new Set(ids).size).toBe(ids.length);
  // The copy is the active page by now. Its counted wires take the next numbers after V-001 and
  // N-001, while the typed "Loan 3" is not repeated and leaves its wire without a number.
  expect(numbers()).toEqual(["V-002", "N-002", undefined]);
});

test("a duplicate calls its devices as the original does, typed or counted", () => {
  // One name is typed and the other one counted, so both ways to get a name are compared.
  store().updateSchematicDevice("X", { refId: "BTH-1" });
  store().addSchematicDocument({ seedFromActive: true });
  const ids = store().scene.schematicDocuments?.map(({ devices }) => [
    ...deviceRefIds(devices).values(),
  ]);
  expect(ids?.[1]).toEqual(ids?.[0]);
  expect(ids?.[1]?.[0]).toBe("BTH-1");
});

test("a duplicate can keep its numbers, also those of a page that counts on its own", () => {
  store().setCableNumberScope("page");
  store().addSchematicDocument({ seedFromActive: true, keepCableNumbers: true });
  // With the numbers kept, the typed one comes along as well, unlike in a plain duplicate.
  expect(numbers()).toEqual(["V-001", "N-001", "Loan 3"]);
  expect(page()?.cableNumberScope).toBe("page");
});

test("the copy stacks its items as the original does", () => {
  const [x, d] = ["X", "D"];
  const markId = page()?.annotations[0]?.id ?? "";
  // The scene is cloned before the draw order is written, so the state in the store is not changed
  // behind its back.
  const scene = structuredClone(store().scene);
  // "gone" belongs to no item. It has no counterpart in the copy and must drop out, which leaves
  // three ids of the four.
  if (scene.schematic) scene.schematic.drawOrder = [markId, d, "gone", x];
  store().loadScene(scene);
  store().addSchematicDocument({ seedFromActive: true });
  const copy = page();
  const order = [copy?.annotations[0], copy?.devices[1], copy?.devices[0]].map((item) => item?.id);
  expect(copy?.drawOrder).toEqual(order);
});

test("renumbering counts shared pages together and others on their own", () => {
  store().addSchematicDocument({ seedFromActive: true });
  // This reaches the copy alone, since adding a page also opens it. The original still counts with
  // the project.
  store().setCableNumberScope("page");
  store().renumberCables();
  expect(store().scene.schematicDocuments?.map(({ links }) => links[0]?.cableId)).toEqual([
    "V-001",
    "V-001",
  ]);
  store().setCableNumberScope("project");
  store().renumberCables();
  // Back in the common count, the copy comes after the original, whose first wire holds V-001.
  expect(numbers()?.[0]).toBe("V-002");
});

// The table holds functions, because it is built before the setup has loaded a scene to act on.
test.each([
  ["the schematic", () => store().addSchematicVersion()],
  ["a sheet", () => store().addSheetPageVersion(store().scene.sheet?.pages[0]?.id ?? "")],
])("devices are counted anew until there is another version of %s", (_, addVersion) => {
  const [first = "", ...others] = ["a", "b", "c"].map(
    () => store().addSchematicDevice("legacy:speaker") ?? "",
  );
  const refIds = () => {
    const shown = deviceRefIds(page()?.devices ?? []);
    return others.map((id) => shown.get(id));
  };
  store().removeSchematicDevice(first);
  // Without another version the gap closes: the second and third speaker move up to SPK-1 and
  // SPK-2.
  expect(refIds()).toEqual(["SPK-1", "SPK-2"]);
  addVersion();
  // `shift` also takes the device out of `others`, so `refIds` asks for the last speaker alone. It
  // stays SPK-2, though SPK-1 is free again.
  store().removeSchematicDevice(others.shift() ?? "");
  expect(refIds()).toEqual(["SPK-2"]);
});

test("a device that is drawn on two pages has one name after work goes on from an older version", () => {
  const [first] = store().scene.schematicDocuments ?? [];
  // Read before the new version is added, so this id names the older one.
  const original = first?.currentVersionId ?? "";
  store().addSchematicVersion();
  store().addSchematicDocument();
  const copyId = store().addSchematicDeviceImpersonation("D") ?? "";
  // The label is typed on the second page and reaches the device on the first one too.
  store().updateSchematicDevice(copyId, { label: "98UH5N" });
  const labels = () =>
    store().scene.schematicDocuments?.map(
      ({ devices }) => devices.find(({ role }) => role === "display")?.label,
    );
  expect(labels()).toEqual(["98UH5N", "98UH5N"]);
  store().setActiveSchematicId(first?.id ?? "");
  store().setSchematicVersion(original);
  // Opening the older version changes what the first page shows and leaves the second page as it
  // is.
  expect(labels()).toEqual(["Display (legacy)", "98UH5N"]);
  store().addSchematicVersion();
  // Once work goes on from the older version, its label counts for the device on both pages.
  expect(labels()).toEqual(["Display (legacy)", "Display (legacy)"]);
});

test("who goes on from an older version finds no number or letter on two cables", () => {
  const [first] = store().scene.schematicDocuments ?? [];
  const letters = () => page()?.links.map(({ tag }) => tag);
  const [picture = "", network = ""] = page()?.links.map(({ id }) => id) ?? [];
  store().setSchematicLinkRenderMode(picture, "tag");
  // The first version keeps V-001, N-001 and the letter A. The steps below free all three in the
  // second version, so that the new page can take them.
  store().addSchematicVersion();
  store().setSchematicLinkRenderMode(picture, "line");
  store().setSchematicLinkCableId(picture, "V-007");
  store().removeSchematicLink(network);
  store().addSchematicDocument();
  const [from = "", to = ""] = ["switcher", "display"].map(
    (role) => store().addSchematicDevice(`legacy:${role}`) ?? "",
  );
  const other = store().linkSchematicPorts(jack(from, "p5"), jack(to, "p2")) ?? "";
  store().setSchematicLinkRenderMode(other, "tag");
  store().linkSchematicPorts(jack(from, "p6"), jack(to, "p3"));
  expect([numbers(), letters()]).toEqual([
    ["V-001", "N-001"],
    ["A", undefined],
  ]);

  store().setActiveSchematicId(first?.id ?? "");
  store().setSchematicVersion(first?.currentVersionId ?? "");
  store().addSchematicVersion();
  // V-001 and N-001 now belong to the other page. The picture wire therefore has the number from
  // the newer version, and the network wire gets the next free one.
  expect(numbers()).toEqual(["V-007", "N-002", "Loan 3"]);
  // The letter A is in use on the other page, so the older wire comes back with B.
  expect(letters()).toEqual(["B", undefined, undefined]);
});

test.each([
  ["goes on from it", () => store().addSchematicVersion()],
  [
    "deletes the newer one",
    () => store().removeSchematicVersion(page()?.versions.at(-1)?.id ?? ""),
  ],
])("a wire that went with its far device is missed by who %s", (_, comeBack) => {
  const [first] = store().scene.schematicDocuments ?? [];
  store().addSchematicDocument();
  const far = store().addSchematicDevice("legacy:switcher") ?? "";
  store().linkSchematicPorts(jack(far, "p5"), jack("D", "p1"));
  store().setActiveSchematicId(first?.id ?? "");
  store().addSchematicVersion();
  // The older version of the first page still holds the wire to this device, which is now gone
  // from the project.
  store().removeSchematicDevice(far);
  store().setSchematicVersion(first?.currentVersionId ?? "");
  comeBack();
  expect(numbers()).toEqual(["V-001", "N-001", "Loan 3"]);
  expect(store().userMessage).toBe("V-002 lost its jack and was deleted. Undo brings it back.");
});

test("a wire between two pages is drawn on both again when one goes back to a version with it", () => {
  const [first] = store().scene.schematicDocuments ?? [];
  store().addSchematicDocument();
  const far = store().addSchematicDevice("legacy:switcher") ?? "";
  const wire = store().linkSchematicPorts(jack(far, "p5"), jack("D", "p1")) ?? "";
  // Tells for each page whether it has a record of the wire, as a wire between pages is stored on
  // both.
  const drawn = () =>
    store().scene.schematicDocuments?.map(({ links }) => links.some(({ id }) => id === wire));
  store().setActiveSchematicId(first?.id ?? "");
  store().addSchematicVersion();
  store().removeSchematicLink(wire);
  expect(drawn()).toEqual([false, false]);
  store().setSchematicVersion(first?.currentVersionId ?? "");
  store().addSchematicVersion();
  expect(drawn()).toEqual([true, true]);
});

test("settings that stay as they are leave no step to undo", () => {
  const { past } = store();
  store().setCableNumberScope("project");
  store().setCableLabelPlacement("center");
  store().setSchematicBoundary("no-paper");
  store().setSchematicHideUnused(false);
  // Compares by identity: even an equal but new history list would fail.
  expect(store().past).toBe(past);
  store().setCableLabelPlacement("ends");
  const versionId = page()?.currentVersionId;
  // A real change must also arrive in the stored record of the current version, not just on the
  // page.
  expect(page()?.versions.find(({ id }) => id === versionId)?.cableLabelPlacement).toBe("ends");
});

test.each([
  ["another page", () => store().addSchematicDocument(), []],
  ["undo", () => store().undo(), ["X", "D"]],
])("%s ends the selection of what is no longer there", (_what, leave, left) => {
  const added = store().addSchematicDevice("legacy:source") ?? "";
  store().selectSchematicDevices(["X", "D", added]);
  // Undo takes back the added device and nothing else, so X and D stay selected. A new page holds
  // none of the three.
  leave();
  expect(store().selectedSchematicIds).toEqual(left);
  expect(store().selectedSchematicId).toBe(left[0] ?? null);
});
