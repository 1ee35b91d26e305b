import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { UvBounds, UvPoint } from "../../../foundations/model/scene";
import type { ConduitObstacles, Obstacle } from "./conduitObstacles";
import { spreadRuns } from "./trackLines";
import { type Answer, answersThatHold, roomAmong } from "./trackRooms";
import { pointsAlong, runsOf } from "./trackRuns";

/**
 * Conduits find their ways one by one, and many ways lead past the same box, over the same line.
 * Here each run of a conduit gets a line of its own, beside the others:
 *
 *        ┌──┐                ┌──┐
 *   ═════╡  ╞═══        ┌────┤  ├────
 *        └──┘      ▶    │┌───┤  ├───┐
 *                       ││   └──┘   │
 */
export interface ConduitTrack {
  /** On the sides of the components that it joins */
  from: UvPoint;
  to: UvPoint;
  /** Between its first and its last step out of them, in runs along the axes */
  points: readonly UvPoint[];
  /** What it keeps out of: most tracks are never asked. */
  areas(): readonly UvBounds[];
  /** Drawn by hand up to its end: the others make room. */
  isFixed?: boolean;
}

/** The points of each track; those that have a line for themselves stay as they are. */
export function separateTracks(
  tracks: readonly ConduitTrack[],
  spacing: number,
  obstacles: ConduitObstacles,
): readonly (readonly UvPoint[])[] {
  const [first] = tracks;
  if (!first) return [];
  const kept = keptSeparations.get(first.points);
  const holds = answersThatHold(obstacles, kept?.obstacles);
  if (kept?.spacing === spacing && staysSeparated(kept, tracks, holds)) return kept.points;
  const asking = tracks.map((track, i): AskingTrack => {
    const before = kept?.tracks[i];
    const known = before?.points === track.points ? before.asked.filter(holds) : [];
    const { from, to, points, areas, isFixed = false } = track;
    return { from, to, points, areas, isFixed, asked: [], known, hasMoved: false };
  });
  const points = separated(asking, spacing);
  keptSeparations.set(first.points, { tracks: asking, spacing, obstacles: obstacles.all, points });
  return points;
}

function separated(tracks: readonly AskingTrack[], spacing: number): (readonly UvPoint[])[] {
  const runs = tracks.map(runsOf);
  const all = runs.flat();
  const upright = all.filter((run) => run.isUpright);
  const level = all.filter((run) => !run.isUpright);
  // A run that moves makes those before and behind it longer: they may meet others now.
  for (let round = 0; round < ROUNDS; round++) {
    const moved = [upright, level].filter((lines) => spreadRuns(lines, spacing));
    if (moved.length === 0) break;
  }
  return tracks.map((track, i) =>
    track.hasMoved ? pointsAlong(track, runs[i] ?? []) : track.points,
  );
}

const ROUNDS = 3;

// ── Tracks that stay ─────────────────────────────────────────────────────────
// Most steps of a drag change no track, or a few. What a box moves through matters only to runs that
// looked for room there: so these alone have to look again.

export interface AskingTrack extends ConduitTrack {
  asked: Answer[];
  /** What it was told the last time, and would be told again */
  known: readonly Answer[];
  hasMoved: boolean;
}

interface KeptSeparation {
  tracks: readonly AskingTrack[];
  spacing: number;
  /** Those among which the tracks were separated */
  obstacles: readonly Obstacle[];
  points: readonly (readonly UvPoint[])[];
}

/** By the way of the first track, which stays the same record until it changes */
const keptSeparations = new WeakMap<readonly UvPoint[], KeptSeparation>();

function staysSeparated(
  kept: KeptSeparation,
  tracks: readonly ConduitTrack[],
  holds: (answer: Answer) => boolean,
): boolean {
  const stays = (before: AskingTrack, i: number) => {
    const now = tracks[i];
    return (
      now !== undefined &&
      now.points === before.points &&
      (now.isFixed ?? false) === before.isFixed &&
      hasSameFields(now.from, before.from) &&
      hasSameFields(now.to, before.to) &&
      before.asked.every(
        (answer) =>
          holds(answer) || hasSameFields(answer.room, roomAmong(now.areas(), answer.stretch)),
      )
    );
  };
  return kept.tracks.length === tracks.length && kept.tracks.every(stays);
}
