import { MICRONS_PER_INCH, type PageSizeMicrons, type PdfOptions } from "../desktopShell";
import type { ProtocolSession } from "./devtoolsPipe";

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

/** A large set of sheets takes the dialog some seconds to open. */
const DIALOG_OPENS_MS = 15_000;
/** The dialog closes a moment before the browser has handed its job to the printer. */
const JOB_SETTLES_MS = 1500;

/**
 * Opens the browser's print dialog for a window that shows a PDF, and waits until it has closed.
 * Whether the user printed or cancelled can't be known from outside.
 */
export async function printWithDialog(
  browser: ProtocolSession,
  startPrinting: () => Promise<unknown>,
): Promise<{ printed: boolean; reason?: string }> {
  let dialogId: string | null = null;
  const subscriptions: (() => void)[] = [];
  const closed = new Promise<boolean>((resolve) => {
    const timer = setTimeout(() => dialogId === null && resolve(false), DIALOG_OPENS_MS);
    subscriptions.push(
      () => clearTimeout(timer),
      browser.on<{ targetInfo: { targetId: string; url: string } }>(
        "Target.targetInfoChanged",
        ({ targetInfo }) => {
          if (/^(chrome|edge):\/\/print\b/.test(targetInfo.url)) dialogId = targetInfo.targetId;
        },
      ),
      browser.on<{ targetId: string }>("Target.targetDestroyed", ({ targetId }) => {
        if (targetId === dialogId) resolve(true);
      }),
    );
  });
  try {
    await startPrinting();
    if (!(await closed)) return { printed: false, reason: "The print dialog did not open." };
    await new Promise((resolve) => setTimeout(resolve, JOB_SETTLES_MS));
    return { printed: true };
  } finally {
    for (const end of subscriptions) end();
  }
}
