/*
 * Draws flags: an outline with a letter in it, and the strokes that lead there from the jacks.
 * TagFlag takes finished paths from the drawn wires, while LooseFlag makes its own from bare
 * points; both hand them to FlagShape. TagFlagLabel is apart from these, so that a caller can
 * paint the labels later than the wires.
 */
import { highlightColor } from "../../../foundations/model/drawing/primitiveStyles";
import type { Point, SchematicStandards } from "../../../foundations/model/scene";
import type { DrawnWires } from "../../model/drawing/drawnWires";
import { type DrawnFlag, flagBranchPaths } from "../../model/drawing/flags/flagGroups";
import {
  type FlagLayout,
  flagLayout,
  flagLetterFont,
  flagPointDefault,
} from "../../model/drawing/flags/flagLayout";
import { stubId } from "../../model/drawing/pieceIds";
import { plainPath } from "../../model/drawing/wirePaths";
import { wireStyle, wireWidth } from "../../model/drawing/wireStyle";
import type { Side } from "../../model/wires/connectionRules";
import styles from "./drawing.module.css";
import { WireLabelPill } from "./wireParts";

interface FlagProps {
  flag: DrawnFlag;
  wires: DrawnWires;
  standards: SchematicStandards;
  selected?: boolean;
}

/** A flag with its stub, and a branch to each of its jacks. */
export function TagFlag({ flag, wires, standards, selected = false }: FlagProps) {
  // If the map has no path for the stub, an entry still goes into the list, since FlagShape counts
  // on the last one being the stub.
  const stub = wires.paths.get(stubId(flag)) ?? "";
  const branches = flagBranchPaths(flag, wires.paths, standards) ?? [];
  // Selected, this one colour covers the branches too; otherwise each branch keeps its own.
  const color = wireStyle(flag.link, { standards, selected }).stroke;
  const lines = [
    ...branches.map((branch) => ({ d: branch.d, color: selected ? color : branch.color })),
    { d: stub, color },
  ];
  return <FlagShape layout={flag.layout} letter={flag.label} lines={lines} selected={selected} />;
}

/** A flag at a point that is no jack: its wire is being drawn, or taken elsewhere. */
export function LooseFlag({
  at,
  side,
  letter = "?",
  branches = [],
}: {
  at: Point;
  side: Side;
  letter?: string;
  /**
   * Each branch is a route of points; left out, the flag has just its stub.
   */
  branches?: readonly (readonly Point[])[];
}) {
  // The stub runs from the given point to the default flag point on that side. It comes last, as
  // FlagShape expects: two branches make three lines.
  const lines = [...branches, [at, flagPointDefault(at, side)]];
  return (
    <FlagShape
      layout={flagLayout({ anchor: at, side, label: letter })}
      letter={letter}
      lines={lines.map((points) => ({ d: plainPath(points), color: highlightColor }))}
      selected
    />
  );
}

/**
 * SVG paints in order, so the outline covers the ends of the strokes and the letter lies on top.
 */
function FlagShape({
  layout,
  letter,
  lines,
  selected,
}: {
  layout: FlagLayout;
  letter: string;
  /** The branches, and last the stub. */
  lines: readonly { d: string; color: string }[];
  selected: boolean;
}) {
  // The stub is not counted as a cable: four lines give data-flag-cables 3, and a lone stub leaves
  // the attribute out.
  return (
    <g
      data-cable="flag-stub"
      data-flag-cables={lines.length > 1 ? lines.length - 1 : undefined}
      data-selected={selected}
    >
      {lines.map(({ d, color }, i) => (
        <path
          key={i}
          className={styles.wire}
          d={d}
          stroke={color}
          strokeWidth={wireWidth}
          strokeLinecap="round"
        />
      ))}
      <polygon
        className={styles.flag}
        points={layout.points.map(({ x, y }) => `${x},${y}`).join(" ")}
      />
      <text
        className={`${styles.text} ${styles.flagLetter}`}
        x={layout.letterX}
        y={layout.bodyTop + 12}
        fontSize={flagLetterFont.size}
        fontWeight={flagLetterFont.weight}
        textAnchor="middle"
      >
        {letter}
      </text>
    </g>
  );
}

/** The cable labels of a flag: they lie over all wires. */
export function TagFlagLabel({ flag, standards, selected }: Omit<FlagProps, "wires">) {
  return (
    <>
      {flag.pill && (
        <WireLabelPill pose={flag.pill} color={wireStyle(flag.link, { standards }).stroke} />
      )}
      {flag.members.map(
        ({ link, end, pill }) =>
          pill && (
            <WireLabelPill
              key={`${link.id}:${end}`}
              pose={pill}
              color={wireStyle(link, { standards, selected }).stroke}
            />
          ),
      )}
    </>
  );
}
