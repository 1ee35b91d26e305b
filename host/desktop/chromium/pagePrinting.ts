import type { PageSizeMicrons, PdfOptions } from "../desktopShell";
import type { ProtocolSession } from "./devtoolsPipe";

const MICRONS_PER_INCH = 25_400;

/** Prints what the page shows to PDF, at a paper size of its own. */
export async function printPageToPdf(
  session: ProtocolSession,
  options: PdfOptions,
): Promise<Uint8Array> {
  const { data } = await session.send<{ data: string }>("Page.printToPDF", {
    ...paperInches(options.pageSize),
    landscape: options.landscape,
    printBackground: options.printBackground,
    preferCSSPageSize: options.preferCssPageSize,
    marginTop: 0,
    marginBottom: 0,
    marginLeft: 0,
    marginRight: 0,
  });
  return Buffer.from(data, "base64");
}

function paperInches({ width, height }: PageSizeMicrons) {
  return { paperWidth: width / MICRONS_PER_INCH, paperHeight: height / MICRONS_PER_INCH };
}
