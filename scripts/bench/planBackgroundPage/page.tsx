/** Shows a page of a PDF as a plan shows its background, for `planBackground.ts` to measure. */
import { createRoot } from "react-dom/client";
import type { PlanUnderlay } from "../../../src/foundations/model/scene";
import { withPdfDocument, withPdfPage } from "../../../src/physical/services/pdfDocuments";
import { PdfFile } from "../../../src/physical/services/pdfFiles";
import { UnderlayLayer } from "../../../src/physical/views/background/UnderlayLayer";

const [WIDTH, HEIGHT] = [1240, 800];
const container = document.getElementById("root");
const root = container && createRoot(container);

export interface MeasuredPage {
  /** Milliseconds in which the PDF library hands out the operations of the page */
  readOperations(): Promise<number>;
  /** Milliseconds of a whole import */
  importPage(): Promise<number>;
  /** Draws the imported page with its corner at this place. */
  draw(x: number, y: number, pixelsPerInch: number): void;
}

declare global {
  interface Window {
    measuredPage(bytes: number[]): MeasuredPage;
  }
}

window.measuredPage = (content) => {
  const bytes = Uint8Array.from(content);
  let underlay: PlanUnderlay | null = null;
  return {
    readOperations: () =>
      timeOf(() =>
        withPdfDocument(bytes, (file) => withPdfPage(file, 0, async (page) => page.codes)),
      ),
    importPage: () =>
      timeOf(async () => {
        const file = await PdfFile.open("Plan.pdf", bytes, new AbortController().signal);
        underlay = (await file.importPage(0)).underlay;
        file.close();
      }),
    draw(x, y, pixelsPerInch) {
      if (!underlay) throw new Error("The page has not been imported.");
      const tf = {
        toScreen: ({ u, v }: { u: number; v: number }) => ({
          x: x + u * pixelsPerInch,
          y: y + HEIGHT - v * pixelsPerInch,
        }),
      };
      root?.render(
        <svg width={WIDTH} height={HEIGHT}>
          <title>Plan</title>
          <UnderlayLayer underlay={underlay} tf={tf} clip={{ x: 0, y: 0, w: WIDTH, h: HEIGHT }} />
        </svg>,
      );
    },
  };
};

async function timeOf(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await run();
  return performance.now() - start;
}
