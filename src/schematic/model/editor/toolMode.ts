import type { AnnotationToolId } from "../../../foundations/model/markup/annotationTools";
import type { Id } from "../../../foundations/model/scene";
import { isWiringTool, type PortPick, type SchematicTool, type WireStart } from "./portPicks";
import type { RewireState } from "./rewireState";

export type EditorTool = SchematicTool | AnnotationToolId;

/**
 * The tool in hand, with what it has under way: another tool forgets it. Tools for markup keep
 * theirs themselves.
 */
export type ToolMode =
  | { tool: "select"; rewire: RewireState | null }
  | { tool: "wire"; start: WireStart | null }
  | { tool: "portable"; start: PortPick | null }
  | { tool: AnnotationToolId };

export function modeWithTool(tool: EditorTool): ToolMode {
  if (tool === "select") return { tool, rewire: null };
  return isWiringTool(tool) ? { tool, start: null } : { tool };
}

export const selectMode = modeWithTool("select");

/** The next press is meant for a jack. */
export function isWiringMode(mode: ToolMode): boolean {
  return isWiringTool(mode.tool) || rewireOf(mode) !== null;
}

export function rewireOf(mode: ToolMode): RewireState | null {
  return mode.tool === "select" ? mode.rewire : null;
}

/** A lifted end, or the first one of a cable. That of a wire is in the store, for all panes. */
export function hasEndInHand(mode: ToolMode): boolean {
  return Boolean(rewireOf(mode)?.lift || (mode.tool === "portable" && mode.start));
}

/** What goes along to another page: a wire may end there, but not a lifted end or a loose cable. */
export function modeOnOtherPage(mode: ToolMode): ToolMode {
  const staysBehind = rewireOf(mode) !== null || (mode.tool === "portable" && mode.start !== null);
  return staysBehind ? modeWithTool(mode.tool) : mode;
}

/** A wire that began on another page shows nowhere on this one. */
export function wireFromElsewhereHint(
  mode: ToolMode,
  page: { devices: readonly { id: Id }[] },
): string | null {
  const start = mode.tool === "wire" ? mode.start : null;
  if (!start || page.devices.some(({ id }) => id === start.deviceId)) return null;
  return "The wire began on another page. Click the jack where it should end, or Esc to drop it.";
}

/** What is under way ends when the devices or wires that it is about are deleted. */
export function withoutLostItems(
  mode: ToolMode,
  has: { device: (id: Id) => boolean; link: (id: Id) => boolean },
): ToolMode {
  const isLost =
    (mode.tool === "select" && !(mode.rewire?.linkIds.every(has.link) ?? true)) ||
    ((mode.tool === "wire" || mode.tool === "portable") &&
      mode.start !== null &&
      !has.device(mode.start.deviceId));
  return isLost ? modeWithTool(mode.tool) : mode;
}
