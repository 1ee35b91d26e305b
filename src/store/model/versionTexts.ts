import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import type { Id, Scene } from "../../foundations/model/scene";
import { namesInNotice } from "../../foundations/model/text/textRules";
import { componentDisplayLabel } from "../../physical/model/components/componentLabel";
import { movedPanelsText } from "../../physical/model/racks/rackShortage";
import { drawingsOf } from "../../physical/model/walls/roomRecords";
import { componentRefIds } from "../../schematic/model/devices/componentRefIds";
import { refIdsOnPages } from "../../schematic/model/devices/deviceLabels";
import { lostWiresMessage } from "../../schematic/model/wires/lostWires";
import { deviceNames } from "./namesInRoom";

/**
 * A version of a drawing was added or deleted, and old content has come into work so. What the user reads
 * of that, with all drawings in work before and after; null where there is nothing to say.
 */

/** Other drawings have followed it: there, equipment is of the model again that it was of then. */
export function changedModelsText(before: Scene, after: Scene, drawingId: Id): string | null {
  const former = modelsElsewhere(before, drawingId);
  const changed = [...modelsElsewhere(after, drawingId)].flatMap(([id, { model, name }]) => {
    const was = former.get(id);
    return was && was.model !== model ? name : [];
  });
  const names = [...new Set(changed)];
  if (names.length === 0) return null;
  const [models, have] = names.length === 1 ? ["model", "has"] : ["models", "have"];
  return `The ${models} of ${namesInNotice(names)} ${have} changed in other drawings, too.`;
}

/** By the ids of devices and components */
function modelsElsewhere(scene: Scene, drawingId: Id): Map<Id, Record<"model" | "name", string>> {
  const pages = currentSchematicPages(scene);
  const [refIds, refIdsInRoom] = [refIdsOnPages(pages), componentRefIds(scene)];
  const devices = pages
    .filter(({ id }) => id !== drawingId)
    .flatMap((page) => page.devices)
    .map((device) => {
      const { make, model } = deviceNames(scene, device);
      return [
        device.id,
        { model: `${make} ${model}`, name: refIds.get(device.id) ?? device.label },
      ] as const;
    });
  const components = drawingsOf(scene)
    .filter(({ id }) => id !== drawingId)
    .flatMap((drawing) => drawing.components)
    .map((item) => {
      const { id, make = "", model = "" } = item;
      const name = refIdsInRoom.get(id) ?? componentDisplayLabel(item);
      return [id, { model: `${make} ${model}`, name }] as const;
    });
  return new Map([...devices, ...components]);
}

/** A wall plate may have other jacks in that version, and another size in its rack. */
export function plateVersionTexts(before: Scene, after: Scene): (string | null)[] {
  return [movedPanelsText(before, after), lostWiresMessage(before, after)];
}
