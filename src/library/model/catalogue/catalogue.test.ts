/*
 * Checks the assembled catalogue as data: that the library validator accepts it, that ids are
 * unique, that exactly the expected folders are in use, and that no product has one of a fixed set
 * of faults. The single test takes `catalogueItems` through these checks in turn, from the whole
 * list down to each item. The last step calls `faultsOf` on every item and expects nothing back,
 * so one failure report names all the faulty products and what is wrong with each. Since the
 * checks run in order, a failure in an earlier one hides the results of the later ones.
 */
import { expect, test } from "vitest";
import { shortPortLabel } from "../../../schematic/model/geometry/jackPositions";
import { portOrderRank } from "../../../signals/model/ports/portKinds";
import { otherConnectorId } from "../../../signals/model/standards/defaultStandards";
import { type LibraryProductItem, newLibraryFile } from "../libraryFile";
import { validateLibrary } from "../libraryValidation";
import { manufacturerFromCategory } from "../productNames";
import { catalogueItems } from "./index";

/**
 * These must stay in plain `sort()` order, because the test compares them by position with a
 * sorted list. A new folder needs a line here, and a folder whose last product goes must lose its
 * line, since the comparison fails either way.
 */
const folders = [
  "Audio / Amplifiers",
  "Audio / DSPs",
  "Audio / I/O Expanders",
  "Audio / Loudspeakers",
  "Audio / Mixers",
  "Control / I/O Controllers",
  "Control / Processors",
  "Control / Touch Panels",
  "Sources / Computers",
  "Sources / Players",
  "Video / AVoIP",
  "Video / Cameras",
  "Video / Displays",
  "Video / Switching",
];

/** Inches that a device may take between the ears of a rack */
const widestBody = { full: 19, half: 9.5, third: 19 / 3, quarter: 4.75 };

// Everything runs in one test on the same imported list, and nothing here changes that list.
test("the whole catalogue is sound", () => {
  // The spread keeps the other fields of a new library file and replaces only `items`, so the
  // validator sees the catalogue in the same form as a library file.
  const library = { ...newLibraryFile("schematic-products", "Built-in"), items: catalogueItems };
  // `toMatchObject` compares only `ok`, so the result may carry other fields without failing the
  // test.
  expect(validateLibrary(library)).toMatchObject({ ok: true });

  const ids = catalogueItems.map(({ id }) => id);
  // `indexOf` finds the first place of an id, so only repeats are kept: for a, b, a the filter
  // leaves the second a. An empty list means that all ids are unique, and a failure shows the
  // repeated ones by name.
  expect(ids.filter((id, i) => ids.indexOf(id) !== i)).toEqual([]);

  // Cuts each category to its first two levels, leaving out deeper ones such as the maker, and the
  // set removes repeats. The parts are joined with spaces around the slash, so the slash inside
  // `I/O Expanders` is not mistaken for a level.
  const used = new Set(catalogueItems.map(({ category }) => category.slice(0, 2).join(" / ")));
  expect([...used].sort()).toEqual(folders);

  // `flatMap` drops the empty arrays of sound items and joins the rest into one flat list of
  // messages.
  expect(catalogueItems.flatMap(faultsOf)).toEqual([]);
});

/**
 * Returns one message per fault, led by the product's id, or an empty array for a sound item. All
 * conditions are worked out before any is reported, so a product with several faults shows them
 * all at once.
 */
function faultsOf(item: LibraryProductItem): string[] {
  // An item without a `rackWidth` counts as full width, which matters only if it has `rackUnits`.
  const { id, category, manufacturer, role, ports, rackUnits, rackWidth = "full" } = item;
  // All three are needed whether or not the device goes in a rack. A missing size and a zero both
  // fail the check below.
  const sizes = [item.widthIn, item.depthIn, item.heightIn];
  // Only switches begin with what they are for.
  const ranks = ports.map((port) =>
    role === "network" && port.format === "ethernet" ? -1 : portOrderRank(port),
  );
  // Compares the short labels, not the full ones, so two ports with different full labels still
  // clash if they are shortened to the same text.
  const labels = ports.map(shortPortLabel);
  // Each key is the text of the message and each value tells whether that fault is present. The
  // width check skips items without rack units, and a missing width counts as 0 there so that it
  // is reported only as a missing size. For the order, each rank is compared with the one before
  // and equal ranks pass: -1, -1, 3, 5 is in order, while 3, -1 is not. The first jack has no
  // predecessor and is compared with -1, the lowest rank given above to a switch's Ethernet ports.
  const faults = {
    "its manufacturer's folder is not where others look for it":
      manufacturerFromCategory(category) !== manufacturer,
    "a size is missing": !sizes.every((size) => size && size > 0),
    "it is too wide for its place in a rack":
      rackUnits !== undefined && (item.widthIn ?? 0) > widestBody[rackWidth],
    "it has no jacks": ports.length === 0,
    "a jack has no proper connector": ports.some((port) => port.connector === otherConnectorId),
    "two jacks read alike on its block": new Set(labels).size < labels.length,
    "its jacks are out of order": ranks.some((rank, i) => rank < (ranks[i - 1] ?? -1)),
  };
  // Keeps only the keys whose condition is true, in the order in which they are written above.
  return Object.entries(faults).flatMap(([fault, isTrue]) => (isTrue ? [`${id}: ${fault}`] : []));
}
