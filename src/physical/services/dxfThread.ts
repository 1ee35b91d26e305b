/*
 * Turns one posted file into an underlay and posts back a single answer: the plan, or the text of
 * the error that stopped it.
 */
import { decodeDxfFile } from "../../foundations/model/dxf/dxfEncoding";
import { errorText } from "../../foundations/model/text/errorText";
import { type DxfPlan, dxfToUnderlay } from "../model/plans/dxfUnderlay";
import { type PackedLines, packLines } from "./packedLines";

/** The thread that reads one DXF drawing: see `dxfFiles.ts`. */
export type DxfAnswer = (DxfPlan & { lines: PackedLines }) | { error: string };

const thread = globalThis as unknown as Worker;

thread.onmessage = async ({ data: file }: MessageEvent<File>) => {
  const send = (answer: DxfAnswer) => thread.postMessage(answer);
  try {
    const plan = dxfToUnderlay(decodeDxfFile(await file.arrayBuffer()), file.name);
    const { vectors, ...underlay } = plan.underlay;
    // The vectors travel only packed; the empty list keeps the underlay's shape until the receiver
    // puts the unpacked lines in.
    send({ ...plan, underlay: { ...underlay, vectors: [] }, lines: packLines(vectors) });
  } catch (error) {
    send({ error: errorText(error) });
  }
};
