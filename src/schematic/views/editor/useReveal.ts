import { useEffectEvent, useLayoutEffect, useMemo, useState } from "react";
import type { Id } from "../../../foundations/model/scene";
import { editorStore, useEditor } from "../../../store/editorStore";
import { sceneAround } from "../../../store/model/editScope";
import { paneShownPage } from "../../../store/model/panePages";
import { documentOfDevice } from "../../model/devices/deviceLookups";
import type { FlagLayout } from "../../model/drawing/flags/flagLayout";
import {
  normalizeRevealTarget,
  type RevealTarget,
  revealBounds,
  revealTargetMissing,
} from "../../model/editor/revealTargets";
import { placedEnd } from "../../model/geometry/jackSides";
import { pageGeometry } from "../../model/geometry/pageGeometry";
import type { EndName, JackPick } from "../../model/wires/wireEnds";
import type { EditorCamera } from "./useEditorCamera";
import type { PageDrawing } from "./usePageDrawing";

/** A clicked flag, with the button that leads to the other flag of its wire. */
export interface JumpOffer {
  linkId: Id;
  end: EndName;
  layout: FlagLayout;
}

/** What the pane brings into view as soon as it shows the page. */
type Wanted = { documentId: Id } & (
  | { kind: "target"; target: RevealTarget }
  | { kind: "wireEnd"; linkId: Id; end: EndName; zoom: number }
);

/** Brings items into view, also from another page: issues of the checks, and ends of flag wires. */
export function useReveal({
  drawing,
  camera,
  paneIndex,
  focusJacks,
}: {
  drawing: PageDrawing;
  camera: EditorCamera;
  paneIndex: number;
  focusJacks: ReturnType<typeof useFocusedJacks>["focus"];
}) {
  const [wanted, setWanted] = useState<Wanted | null>(null);
  const [jump, offerJump] = useState<JumpOffer | null>(null);
  const { page, project } = drawing;

  function showTarget(target: RevealTarget): void {
    const { deviceIds, linkIds, ports } = normalizeRevealTarget(target);
    const store = editorStore.getState();
    if (store.schematicClassFilter && revealTargetMissing(drawing.shown, target)) {
      store.setSchematicClassFilter(null);
    }
    if (linkIds.length > 0) store.selectSchematicLinks(linkIds);
    else store.selectSchematicDevices(deviceIds);
    focusJacks(ports);
    const box = revealBounds(pageGeometry({ ...page, ...project }), target, {
      snap: store.schematicSnap,
      labelPlacement: page.cableLabelPlacement,
    });
    if (box) camera.frame(box);
  }

  function showWireEnd({ linkId, end, zoom }: Extract<Wanted, { kind: "wireEnd" }>): void {
    const link = page.links.find(({ id }) => id === linkId);
    const linkEnd = link?.[end];
    const whole = pageGeometry({ ...page, ...project });
    const device = linkEnd && whole.blocks.get(linkEnd.deviceId)?.device;
    if (!device) return;
    camera.centre(linkEnd.flagAt ?? placedEnd(device, linkEnd, whole).anchor, zoom);
    editorStore.getState().selectSchematic(linkId);
  }

  const show = useEffectEvent(() => {
    if (!wanted || wanted.documentId !== page.id || !camera.isUsable) return;
    setWanted(null);
    if (wanted.kind === "target") showTarget(wanted.target);
    else showWireEnd(wanted);
  });
  // After the camera of the page was restored, and before anything is seen.
  useLayoutEffect(() => show(), [wanted, page.id, camera.isUsable]);

  /** Turns to the page if need be; nothing is shown when the pane can't. */
  function want(next: Wanted): void {
    // The checks look at the pages in work.
    const linkId = next.kind === "wireEnd" ? next.linkId : undefined;
    editorStore.getState().openVersionWith(next.documentId, linkId);
    if (next.documentId !== page.id) {
      editorStore.getState().setPanePage(paneIndex, next.documentId);
      const { scene } = editorStore.getState();
      if (paneShownPage(scene, paneIndex, "schematic") !== next.documentId) return;
    }
    setWanted(next);
  }

  return {
    reveal: (target: RevealTarget) =>
      want({ kind: "target", documentId: target.documentId ?? page.id, target }),

    jump,
    offerJump,
    /** To the flag at the other end of the wire. */
    jumpToOtherEnd({ linkId, end }: Pick<JumpOffer, "linkId" | "end">): void {
      offerJump(null);
      const link = drawing.project.allLinks.find(({ id }) => id === linkId);
      const otherEnd = end === "from" ? "to" : "from";
      const { scene } = editorStore.getState();
      const other = documentOfDevice(sceneAround(scene, page.id), link?.[otherEnd]?.deviceId);
      if (!other) return;
      const { zoom } = camera.cameraRef.current;
      want({ kind: "wireEnd", documentId: other.id, linkId, end: otherEnd, zoom });
    },
  };
}

const noJacks: readonly JackPick[] = [];

/** Jacks that are marked, and shown where they were hidden, until something else is selected. */
export function useFocusedJacks() {
  const [focused, setFocused] = useState({ jacks: noJacks, selection: "" });
  const selection = useEditor(selectionKey);
  if (focused.jacks.length > 0 && focused.selection !== selection) {
    setFocused({ jacks: noJacks, selection: "" });
  }
  const { jacks } = focused;
  return {
    jacks,
    deviceIds: useMemo(() => new Set(jacks.map(({ deviceId }) => deviceId)), [jacks]),
    focus: (jacks: readonly JackPick[]) =>
      setFocused({ jacks, selection: selectionKey(editorStore.getState()) }),
  };
}

/** The same for the same items in any order. */
function selectionKey(state: {
  selectedSchematicIds: readonly Id[];
  selectedSchematicLinkIds: readonly Id[];
}): string {
  return [...state.selectedSchematicIds, ...state.selectedSchematicLinkIds].sort().join("\n");
}
