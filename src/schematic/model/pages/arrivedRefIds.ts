import type { Id, SchematicDevice, SchematicDocument } from "../../../foundations/model/scene";
import { namesInNotice } from "../../../foundations/model/text/textRules";
import { isSameDevice, masterDeviceId } from "../devices/deviceCopies";
import { refIdsOnPages } from "../devices/deviceLabels";

/**
 * Said of devices that come to a page where another one has their id. Counted ids make way, and so do those of
 * moved devices, but not those with which both pages went out. Null when all are called as before.
 */
export function arrivedRefIdsText(
  pages: readonly SchematicDocument[],
  arrivedIds: readonly Id[],
): string | null {
  const shown = refIdsOnPages(pages);
  const [shared, renamed] = [new Set<string>(), new Set<string>()];
  for (const { devices, issuedNames = {} } of pages) {
    const named = devices.filter(({ wallplateId }) => !wallplateId);
    const isOfOther = (refId: string, device: SchematicDevice) =>
      named.some((other) => !isSameDevice(other, device) && shown.get(other.id) === refId);
    for (const device of named.filter(({ id }) => arrivedIds.includes(id))) {
      const refId = shown.get(device.id) ?? "";
      const issued = issuedNames[masterDeviceId(device)];
      if (isOfOther(refId, device)) shared.add(refId);
      else if (issued && issued !== refId && isOfOther(issued, device)) {
        renamed.add(`${issued} is ${refId}`);
      }
    }
  }
  const texts = [
    renamed.size > 0 && `${namesInNotice([...renamed])} here: this page has the ID already.`,
    shared.size > 0 &&
      `This page has another ${namesInNotice([...shared])}, which went out as well. Type a new ID for one of them.`,
  ];
  return texts.filter(Boolean).join(" ") || null;
}
