import type { DxfPlan } from "../model/plans/dxfUnderlay";
import type { DxfAnswer } from "./dxfThread";
import { unpackLines } from "./packedLines";

/**
 * Reads a drawing on a thread of its own: that of a whole building takes seconds. Ending the signal
 * ends the reading. Throws a sentence for the user.
 */
export async function readDxfFile(file: File, signal: AbortSignal): Promise<DxfPlan> {
  const thread = new Worker(new URL("./dxfThread.ts", import.meta.url), { type: "module" });
  try {
    const answer = await new Promise<DxfAnswer>((resolve, reject) => {
      thread.onmessage = ({ data }: MessageEvent<DxfAnswer>) => resolve(data);
      thread.onerror = () => reject(new Error("This drawing is too large to be read."));
      signal.addEventListener("abort", () => reject(new Error("The reading was ended.")));
      thread.postMessage(file);
    });
    if ("error" in answer) throw new Error(answer.error);
    const { lines, ...plan } = answer;
    return { ...plan, underlay: { ...plan.underlay, vectors: await unpackLines(lines) } };
  } finally {
    thread.terminate();
  }
}
