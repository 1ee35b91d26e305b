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
import { simplifyRoutePoints } from "../../geometry/routePoints";
import { schematicGrid } from "../../geometry/schematicGrid";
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
  /** From the jack to the point where the branches meet; empty for a flag right at its jack. */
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
  const trunks = trunksApart([...groups.values()], labelling);
  return [...groups.values()].map((group) => keptFlagGroup(group, labelling, trunks.get(group)));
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

function keptFlagGroup(
  ends: readonly TagEnd[],
  labelling: FlagLabelling,
  reach?: TrunkReach,
): FlagGroup {
  const [first] = ends as [TagEnd];
  const inputs: unknown[] = [labelling.placement, reach?.turn, reach?.end];
  for (const { link, end, anchor, side } of ends) {
    inputs.push(link, end, anchor.x, anchor.y, side, cableText(link, labelling.standards));
  }
  return keepFlagGroup(first.link, { key: first.end, inputs }, () =>
    flagGroup(ends, labelling, reach),
  );
}

function flagGroup(
  ends: readonly TagEnd[],
  labelling: FlagLabelling,
  reach?: TrunkReach,
): FlagGroup {
  const [first] = ends as [TagEnd];
  const { link, end, anchor, side } = first;
  if (ends.length === 1 && !reach) {
    const members = [{ link, end, pin: anchor, branch: [] }];
    return { link, end, anchor, side, label: link.tag || "?", members };
  }

  const sorted = ends.toSorted(
    (a, b) => a.anchor.y - b.anchor.y || (a.link.id < b.link.id ? -1 : 1),
  );
  const texts = endTexts(sorted, labelling);
  const groupSide = sorted[0]?.side ?? side;
  const pins = sorted.map((tagEnd) => tagEnd.anchor);
  const trunk = flagTrunk(pins, groupSide, reach);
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

function endTexts(ends: readonly TagEnd[], labelling: FlagLabelling): (string | null)[] {
  const hasOwn = labelling.placement === "ends" && ends.length > 1;
  return ends.map(({ link }) => (hasOwn ? tagCableText(link, labelling) : null));
}

// ── Trunks ───────────────────────────────────────────────────────────────────

const MIN_TRUNK = 14;

/** How far from the jacks the branches of a flag turn towards each other, and where they end */
interface TrunkReach {
  turn: number;
  end: number;
}

/**
 * Where the jacks of two cables lie among each other, each has an upright line of its own. The
 * shorter one stands nearer to the device. All of these flags begin beyond the last line, where the
 * hops over it are in sight, and so does the flag of a single wire between them.
 *
 *   ●──┬──∩──[ A ▷
 *   ●──∩──┬──[ B ▷
 *   ●──╯  │
 *   ●─────╯
 */
function trunksApart(
  groups: readonly (readonly TagEnd[])[],
  labelling: FlagLabelling,
): ReadonlyMap<readonly TagEnd[], TrunkReach> {
  const trunks = trunksInLanes(groups, labelling);
  const reaches = new Map(trunks.map((trunk) => [trunk.ends, reachOf(trunk, trunks)]));
  for (const ends of groups) {
    const [end, ...others] = ends as [TagEnd];
    if (others.length > 0) continue;
    const turns = trunks.flatMap((trunk) =>
      isAcross(trunk, end) ? (reaches.get(trunk.ends)?.turn ?? []) : [],
    );
    if (turns.length === 0) continue;
    const past = Math.max(...turns) + schematicGrid;
    reaches.set(ends, { turn: past, end: past });
  }
  return reaches;
}

/** The upright line of a cable */
interface Trunk {
  ends: readonly TagEnd[];
  top: number;
  bottom: number;
  /** That its labels need before it */
  length: number;
  /** Its place among those that stand side by side */
  lane: number;
}

function trunksInLanes(
  groups: readonly (readonly TagEnd[])[],
  labelling: FlagLabelling,
): readonly Trunk[] {
  const trunks = groups
    .filter(({ length }) => length > 1)
    .map((ends): Trunk => {
      const ys = ends.map(({ anchor }) => anchor.y);
      const length = flagTrunkLength(endTexts(ends, labelling));
      return { ends, top: Math.min(...ys), bottom: Math.max(...ys), length, lane: -1 };
    })
    .toSorted((a, b) => a.bottom - a.top - (b.bottom - b.top) || a.top - b.top);
  for (const trunk of trunks) {
    const taken = besideTrunk(trunk, trunks).map(({ lane }) => lane);
    trunk.lane = 0;
    while (taken.includes(trunk.lane)) trunk.lane += 1;
  }
  return trunks;
}

/** With the trunk itself */
function besideTrunk({ ends: [end], top, bottom }: Trunk, trunks: readonly Trunk[]): Trunk[] {
  return trunks.filter(
    (trunk) => isInColumn(trunk, end) && trunk.top <= bottom && trunk.bottom >= top,
  );
}

function isInColumn({ ends: [own] }: Trunk, end: TagEnd | undefined): boolean {
  return own?.side === end?.side && own?.anchor.x === end?.anchor.x;
}

function reachOf(trunk: Trunk, trunks: readonly Trunk[]): TrunkReach {
  const others = besideTrunk(trunk, trunks);
  const length = Math.max(...others.map((other) => other.length));
  const last = Math.max(...others.map(({ lane }) => lane));
  return {
    turn: length + trunk.lane * schematicGrid,
    end: last > 0 ? length + (last + 1) * schematicGrid : length,
  };
}

/** Whether the trunk stands between a jack and its flag. */
function isAcross(trunk: Trunk, tagEnd: TagEnd): boolean {
  const { link, end, anchor } = tagEnd;
  // Where the user has put a flag, its stub finds its own way.
  if (link[end]?.flagAt || trunk.top >= anchor.y || trunk.bottom <= anchor.y) return false;
  return isInColumn(trunk, tagEnd);
}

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
export function flagTrunk(
  pins: readonly Point[],
  side: Side,
  { turn, end }: TrunkReach = { turn: MIN_TRUNK, end: MIN_TRUNK },
): FlagTrunk {
  const xs = pins.map(({ x }) => x);
  const outermost = side === "right" ? Math.max(...xs) : Math.min(...xs);
  const turnX = outermost + outwardSign(side) * turn;
  const y = pins[Math.floor((pins.length - 1) / 2)]?.y ?? 0;
  const anchor = { x: outermost + outwardSign(side) * end, y };
  const branches = pins.map((pin) =>
    simplifyRoutePoints([pin, { x: turnX, y: pin.y }, { x: turnX, y }, anchor]),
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

/** Path and colour of each branch; nothing for a flag right at its jack. */
export function flagBranchPaths(
  { members }: FlagGroup,
  paths: ReadonlyMap<string, string>,
  standards: SchematicStandards,
): { d: string; color: string }[] | null {
  if (members.every(({ branch }) => branch.length === 0)) return null;
  return members.map((member) => ({
    d: paths.get(branchId(member)) ?? plainPath(member.branch),
    color: wireStyle(member.link, { standards }).stroke,
  }));
}
