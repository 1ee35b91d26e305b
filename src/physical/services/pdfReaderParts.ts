import { base64ToBytes } from "../../foundations/model/files/base64";

/** What the PDF reader takes from the program that uses it. */

// ── Character maps ───────────────────────────────────────────────────────────

/** They travel in the script of the thread, which not every desktop lets fetch files. */
const characterMaps = import.meta.glob<string>("../../../node_modules/pdfjs-dist/cmaps/*.bcmap", {
  query: "?url&inline",
  import: "default",
  exhaustive: true,
});

/** Without them, fonts that name an Adobe character collection are mute. */
export class CharacterMaps {
  async fetch({ name }: { name: string }): Promise<{ cMapData: Uint8Array; isCompressed: true }> {
    const address = await characterMaps[`../../../node_modules/pdfjs-dist/cmaps/${name}.bcmap`]?.();
    if (!address) throw new Error(`There is no character map ${name}.`);
    const data = address.slice(address.indexOf(",") + 1);
    return { cMapData: base64ToBytes(data), isCompressed: true };
  }
}

// ── Fonts ────────────────────────────────────────────────────────────────────

const standardFonts = import.meta.glob<string>(
  "../../../node_modules/pdfjs-dist/standard_fonts/*.{pfb,ttf}",
  {
    query: "?url&inline",
    import: "default",
    exhaustive: true,
  },
);

/** Those that a PDF may use without bringing them */
export class StandardFonts {
  async fetch({ filename }: { filename: string }): Promise<Uint8Array> {
    const address =
      await standardFonts[`../../../node_modules/pdfjs-dist/standard_fonts/${filename}`]?.();
    if (!address) throw new Error(`There is no font ${filename}.`);
    return base64ToBytes(address.slice(address.indexOf(",") + 1));
  }
}

// ── Surfaces ─────────────────────────────────────────────────────────────────

/**
 * What the PDF reader draws with on a thread that has no page: surfaces and fonts of the thread. It
 * knows filters only as elements of a page, so masks of luminosity are left out there.
 */
export function readerSurfaces(): object {
  if (typeof document !== "undefined" || typeof OffscreenCanvas === "undefined") return {};
  const { fonts } = globalThis as unknown as { fonts: FontFaceSet };
  return {
    CanvasFactory: SurfaceFactory,
    FilterFactory: NoFilters,
    ownerDocument: { fonts },
  };
}

interface Surface {
  canvas: OffscreenCanvas | null;
  context: unknown;
}

class SurfaceFactory {
  create(width: number, height: number): Surface {
    const canvas = new OffscreenCanvas(width, height);
    return { canvas, context: canvas.getContext("2d") };
  }

  reset({ canvas }: Surface, width: number, height: number): void {
    if (canvas) Object.assign(canvas, { width, height });
  }

  destroy(surface: Surface): void {
    // Frees the pixels at once.
    if (surface.canvas) Object.assign(surface.canvas, { width: 0, height: 0 });
    Object.assign(surface, { canvas: null, context: null });
  }
}

class NoFilters {
  addFilter = () => "none";
  addHCMFilter = () => "none";
  addAlphaFilter = () => "none";
  addLuminosityFilter = () => "none";
  addHighlightHCMFilter = () => "none";
  destroy(): void {}
}
