import { highlightColor } from "../../../foundations/model/drawing/drawPrimitives";
import type { Point, SchematicStandards } from "../../../foundations/model/scene";
import { placeCableLabel } from "../../model/drawing/cableLabels";
import { type DrawnWires, stubId } from "../../model/drawing/drawnWires";
import { type FlagGroup, flagBranchPaths, flagCableText } from "../../model/drawing/flagGroups";
import {
  type FlagLayout,
  flagLayout,
  flagLetterFont,
  flagPointDefault,
} from "../../model/drawing/flagLayout";
import { wirePathData } from "../../model/drawing/wirePaths";
import { wireStyle } from "../../model/drawing/wireStyle";
import type { Side } from "../../model/wires/connectionRules";
import styles from "./drawing.module.css";
import { WireLabelPill } from "./wireParts";

interface FlagProps {
  flag: FlagGroup;
  wires: DrawnWires;
  standards?: SchematicStandards;
  selected?: boolean;
}

/** The box and letter of a flag, as the user placed it. */
export function drawnFlagLayout(flag: FlagGroup, placement: DrawnWires["placement"]): FlagLayout {
  const cableText = flagCableText(flag, placement);
  return flagLayout({ ...flag, cableText, flagAt: flag.link[flag.end]?.flagAt });
}

/** A flag with its stub, and a branch to each of its jacks. */
export function TagFlag({ flag, wires, standards, selected = false }: FlagProps) {
  const stub = wires.paths.get(stubId(flag)) ?? "";
  const branches = flagBranchPaths(flag, wires.paths, standards) ?? [];
  const color = wireStyle(flag.link, { standards, selected }).stroke;
  const lines = [
    ...branches.map((branch) => ({ d: branch.d, color: selected ? color : branch.color })),
    { d: stub, color },
  ];
  return (
    <FlagShape
      layout={drawnFlagLayout(flag, wires.placement)}
      letter={flag.label}
      lines={lines}
      selected={selected}
    />
  );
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
  branches?: readonly (readonly Point[])[];
}) {
  const lines = [...branches, [at, flagPointDefault(at, side)]];
  return (
    <FlagShape
      layout={flagLayout({ anchor: at, side, label: letter })}
      letter={letter}
      lines={lines.map((points) => ({ d: wirePathData(points), color: highlightColor }))}
      selected
    />
  );
}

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
          strokeWidth={1.75}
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
export function TagFlagLabel({ flag, wires, standards, selected }: FlagProps) {
  const text = flagCableText(flag, wires.placement);
  const stub = wires.routes.get(stubId(flag)) ?? [];
  // The label reads the way the wire runs, which ends at this flag.
  const pose = text ? placeCableLabel(flag.end === "to" ? stub.toReversed() : stub, text) : null;
  return (
    <>
      {pose && <WireLabelPill pose={pose} color={wireStyle(flag.link, { standards }).stroke} />}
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
