import { keepValues } from "../../../../foundations/model/editing/keptValues";
import { hasSameFields } from "../../../../foundations/model/editing/recordCopies";
import type {
  CableLabelPlacement,
  Id,
  LinkEnd,
  Point,
  SchematicLink,
  SchematicStandards,
} from "../../../../foundations/model/scene";
import { outwardSign, placedEnd } from "../../geometry/jackSides";
import type { PageGeometry } from "../../geometry/pageGeometry";
import { cableIdRanges } from "../../wires/cableNumbers";
import { combineGroups } from "../../wires/combineGroups";
import type { Side } from "../../wires/connectionRules";
import type { EndName } from "../../wires/wireEnds";
import { labelPoseNearEnd, type PillPose } from "../cableLabels";
import { cableText, endLabelReach } from "../cableTexts";
import { branchId } from "../pieceIds";
import { keepWhileEqual } from "../steadyRecords";
import type { WireLayout } from "../wireLayout";
import { plainPath } from "../wirePaths";
import { wireStyle } from "../wireStyle";
import {
  type FlagGeometry,
  type FlagLabelling,
  flagGeometry,
  flagStubMin,
  tagCableText,
} from "./flagLayout";
import { readableFlags } from "./flagPlaces";

/**
 * The flags of a page: one for each wire end, or one for all ends of a cable at one side of a
 * device, with a branch to each jack.
 *
 *   ●──┐
 *   ●──┼──[ A ▷
 *   ●──┘
 */

export interface FlagMember {
  link: SchematicLink;
  end: EndName;
  pin: Point;
  /** From the jack to the point where the branches meet; empty for a flag of one wire. */
  branch: Point[];
  /** The wire's own label, where labels stand at the ends. */
  pill?: PillPose;
}

export interface FlagGroup {
  /** The wire end whose place and letter the flag has. */
  link: SchematicLink;
  end: EndName;
  anchor: Point;
  side: Side;
  label: string;
  members: FlagMember[];
}

/**
 * A flag as it stands on the page: where the user put it, or straight out of its jacks if no device
 * covers it there. It is the same record until something of it changes.
 */
export type DrawnFlag = FlagGroup & FlagGeometry;

/** Flags hang on the ends of a wire, and not on its route. */
export type PlacedEnds = Pick<
  WireLayout,
  "link" | "mode" | "fromTagAnchor" | "toTagAnchor" | "fromSide" | "toSide"
>;

export function drawnFlags(
  page: PageGeometry,
  routed: readonly PlacedEnds[],
  placement: CableLabelPlacement,
): readonly DrawnFlag[] {
  const labelling = { placement, standards: page.standards };
  const flags = flagGroups(page, routed, labelling).map((flag) => {
    const { flagAt, flagTurnX: turnX } = flag.link[flag.end] ?? {};
    // The stub of a flag that the user moved goes round devices, which may be anywhere.
    const inputs = [placement, flagAt && page.blocks];
    return keepFlag(flag, { key: "drawn", inputs }, () => {
      const cableText = flagCableText(flag, labelling);
      const geometry = flagGeometry({ ...flag, cableText, flagAt, turnX }, page);
      return steadyFlag(flag, { ...flag, ...geometry });
    });
  });
  return steadyList(page.wiring, readableFlags(flags, page));
}

const steadyList = keepWhileEqual<readonly DrawnFlag[]>(hasSameFields);
const keepFlag = keepValues<DrawnFlag>();
const steadyFlag = keepWhileEqual<DrawnFlag>();

interface TagEnd {
  link: SchematicLink;
  end: EndName;
  anchor: Point;
  side: Side;
}

function flagGroups(
  page: PageGeometry,
  routed: readonly PlacedEnds[],
  labelling: FlagLabelling,
): FlagGroup[] {
  const ends = [...routed.flatMap(routedTagEnds), ...unroutedTagEnds(page, routed)];
  if (ends.length === 0) return [];
  const cables = combineGroups(page.links);
  const groups = new Map<string, TagEnd[]>();
  for (const tagEnd of ends) {
    const key = groupKey(tagEnd, cables);
    const group = groups.get(key);
    if (group) group.push(tagEnd);
    else groups.set(key, [tagEnd]);
  }
  return [...groups.values()].map((group) => keptFlagGroup(group, labelling));
}

function routedTagEnds(layout: PlacedEnds): TagEnd[] {
  if (layout.mode !== "tag") return noEnds;
  const { link, fromTagAnchor, toTagAnchor, fromSide, toSide } = layout;
  return [
    { link, end: "from", anchor: fromTagAnchor, side: fromSide },
    { link, end: "to", anchor: toTagAnchor, side: toSide },
  ];
}

const noEnds: TagEnd[] = [];

/** Ends of flag wires whose other device stands on another page, or is not shown. */
function unroutedTagEnds(page: PageGeometry, routed: readonly PlacedEnds[]): TagEnd[] {
  const tagged = page.links.filter(({ renderMode }) => renderMode === "tag");
  if (tagged.length === 0) return [];
  const routedIds = new Set(routed.map(({ link }) => link.id));
  return tagged.flatMap((link) => {
    if (routedIds.has(link.id)) return [];
    const ends: [EndName, LinkEnd | undefined][] = [
      ["from", link.from],
      ["to", link.to],
    ];
    return ends.flatMap(([name, end]) => {
      const device = end && page.blocks.get(end.deviceId)?.device;
      return device ? { link, end: name, ...placedEnd(device, end, page) } : [];
    });
  });
}

function groupKey({ link, end, side }: TagEnd, cables: ReadonlyMap<Id, unknown>): string {
  const deviceId = link[end]?.deviceId;
  return link.combineId && cables.has(link.combineId) && deviceId
    ? `${link.combineId}|${deviceId}|${side}`
    : `${link.id}|${end}|single`;
}

const keepFlagGroup = keepValues<FlagGroup>();

function keptFlagGroup(ends: readonly TagEnd[], labelling: FlagLabelling): FlagGroup {
  const [first] = ends as [TagEnd];
  const inputs: unknown[] = [labelling.placement];
  for (const { link, end, anchor, side } of ends) {
    inputs.push(link, end, anchor.x, anchor.y, side, cableText(link, labelling.standards));
  }
  return keepFlagGroup(first.link, { key: first.end, inputs }, () => flagGroup(ends, labelling));
}

function flagGroup(ends: readonly TagEnd[], labelling: FlagLabelling): FlagGroup {
  const [first] = ends as [TagEnd];
  const { link, end, anchor, side } = first;
  if (ends.length === 1) {
    const members = [{ link, end, pin: anchor, branch: [] }];
    return { link, end, anchor, side, label: link.tag || "?", members };
  }

  const sorted = ends.toSorted(
    (a, b) => a.anchor.y - b.anchor.y || (a.link.id < b.link.id ? -1 : 1),
  );
  const texts = sorted.map((tagEnd) =>
    labelling.placement === "ends" ? tagCableText(tagEnd.link, labelling) : null,
  );
  const groupSide = sorted[0]?.side ?? side;
  const pins = sorted.map((tagEnd) => tagEnd.anchor);
  const trunk = flagTrunk(pins, groupSide, flagTrunkLength(texts));
  const middle = sorted[Math.floor((sorted.length - 1) / 2)] as TagEnd;
  return {
    link: middle.link,
    end: middle.end,
    anchor: trunk.anchor,
    side: groupSide,
    label: middle.link.tag || sorted.find((tagEnd) => tagEnd.link.tag)?.link.tag || "?",
    members: sorted.map((tagEnd, i) => {
      const branch = trunk.branches[i] ?? [];
      const pill = memberPill(branch, texts[i], groupSide);
      const member = { link: tagEnd.link, end: tagEnd.end, pin: tagEnd.anchor, branch };
      return pill ? { ...member, pill } : member;
    }),
  };
}

/** The label may reach past the trunk, onto the stub of the flag. */
function memberPill(
  branch: readonly Point[],
  text: string | null | undefined,
  side: Side,
): PillPose | null {
  const trunk = branch.at(-1);
  if (!text || !trunk) return null;
  const beyond = { x: trunk.x + outwardSign(side) * flagStubMin, y: trunk.y };
  return labelPoseNearEnd([...branch, beyond], text, true);
}

const MIN_TRUNK = 14;

/** Long enough for the longest label on a branch. */
function flagTrunkLength(texts: readonly (string | null)[]): number {
  return Math.max(MIN_TRUNK, ...texts.map((text) => (text ? endLabelReach(text) : 0)));
}

interface FlagTrunk {
  /** Where the branches meet, and the flag begins. */
  anchor: Point;
  /** In the order of the pins. */
  branches: Point[][];
}

/** `pins` from top to bottom. */
export function flagTrunk(pins: readonly Point[], side: Side, length = MIN_TRUNK): FlagTrunk {
  const xs = pins.map(({ x }) => x);
  const x = side === "right" ? Math.max(...xs) + length : Math.min(...xs) - length;
  const y = pins[Math.floor((pins.length - 1) / 2)]?.y ?? 0;
  const anchor = { x, y };
  const branches = pins.map((pin) =>
    Math.abs(pin.y - y) <= 0.5 ? [pin, anchor] : [pin, { x, y: pin.y }, anchor],
  );
  return { anchor, branches };
}

/** The label on the stub of a flag. */
function flagCableText({ link, members }: FlagGroup, labelling: FlagLabelling): string | null {
  if (members.length === 1) return tagCableText(link, labelling);
  if (labelling.placement !== "center") return null;
  const ids = members.flatMap((member) => member.link.cableId?.trim() || []);
  return ids.length === members.length ? cableIdRanges(ids) : tagCableText(link, labelling);
}

export function flagGroupHasLink({ members }: FlagGroup, linkIds: ReadonlySet<Id>): boolean {
  return members.some(({ link }) => linkIds.has(link.id));
}

/** Path and colour of each branch; nothing for a flag of one wire. */
export function flagBranchPaths(
  { members }: FlagGroup,
  paths: ReadonlyMap<string, string>,
  standards: SchematicStandards,
): { d: string; color: string }[] | null {
  if (members.length < 2) return null;
  return members.map((member) => ({
    d: paths.get(branchId(member)) ?? plainPath(member.branch),
    color: wireStyle(member.link, { standards }).stroke,
  }));
}
