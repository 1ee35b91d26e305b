/** Shows the device library with many products of the user, for `librarySearch.ts` to measure. */
import { createRoot } from "react-dom/client";
import "../../../src/foundations/views/look.css";
import { type LibraryProductItem, newLibraryFile } from "../../../src/library/model/libraryFile";
import { setLibraryState } from "../../../src/library/services/libraryState";
import { DevicePalette } from "../../../src/schematic/views/palette/DevicePalette";

const kinds = ["Amplifier", "Conference System", "Display", "Switcher"];

/**
 * Kinds and makers repeat in cycles of 4 and 37, which share no factor, so every maker gets
 * products of every kind. Item 5 becomes "Maker 5 Conference System 5", with 5 channels. A quarter
 * of the items, 500, are amplifiers.
 */
const items = Array.from({ length: 2000 }, (_, i): LibraryProductItem => {
  const kind = kinds[i % kinds.length] ?? "";
  const maker = `Maker ${i % 37}`;
  return {
    id: `own-${i}`,
    name: `${maker} ${kind} ${i}`,
    category: ["Own", kind, maker],
    role: "dsp",
    description: `${kind} with ${i % 32} channels`,
    ports: [{ id: "in", name: "In", direction: "in", signal: "audio", format: "analog-audio" }],
  };
});
const library = { ...newLibraryFile("schematic-products", "User products"), items };
// Set before the palette is rendered, so that its first rendering can already find the products.
setLibraryState({ libraries: [{ localId: "own", document: library }] });

const container = document.getElementById("root");
if (container) {
  createRoot(container).render(
    <div style={{ width: 224, height: 800 }}>
      <DevicePalette />
    </div>,
  );
}
