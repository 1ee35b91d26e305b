import { useId } from "react";
import touchPanel from "../../../assets/touch-panel.svg";
import type { ButtonIcon } from "../../../foundations/views/controls/buttons";
import { strokeIcon } from "../../../foundations/views/markup/toolIcons";
import { plainShape, roleShapes } from "./roleShapes";

/** The touch panel is a picture file, filled with the colour of the text. */
function TouchPanelIcon({ size = 24 }: { size?: number }) {
  // Ids are shared by the whole page, and many such icons can stand on it.
  const maskId = `touch-panel-mask-${useId().replaceAll(":", "")}`;
  return (
    <svg width={size} height={size} viewBox="0 0 24 24" aria-hidden="true">
      <mask id={maskId} maskUnits="userSpaceOnUse" x={0} y={0} width={24} height={24}>
        <image href={touchPanel} width={24} height={24} preserveAspectRatio="xMidYMid meet" />
      </mask>
      <rect width={24} height={24} fill="currentColor" mask={`url(#${maskId})`} />
    </svg>
  );
}

const shapeIcon = (shape: readonly string[]) =>
  strokeIcon(shape.map((d) => <path key={d} d={d} />));

const plainIcon = shapeIcon(plainShape);
const roleIcons: ReadonlyMap<string, ButtonIcon> = new Map<string, ButtonIcon>([
  ...[...roleShapes].map(([role, shape]) => [role, shapeIcon(shape)] as const),
  ["touchpanel", TouchPanelIcon],
]);

/** For buttons and lists. */
export function roleIcon(role: string): ButtonIcon {
  return roleIcons.get(role) ?? plainIcon;
}

interface RolePictureProps {
  role: string;
  x: number;
  y: number;
  size: number;
  /** Of the icon at its own size, 24 */
  strokeWidth: number;
  className?: string;
}

/**
 * The icon as a part of a drawing. A page shows hundreds of them, and the browser goes through all
 * that have a size or place of their own whenever something moves: so the lines are drawn where they
 * stand.
 */
export function RolePicture({ role, x, y, size, strokeWidth, className }: RolePictureProps) {
  if (role === "touchpanel") {
    return (
      <g className={className} transform={`translate(${x} ${y})`}>
        <TouchPanelIcon size={size} />
      </g>
    );
  }
  const scale = size / 24;
  return (
    <g
      className={className}
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth * scale}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {(roleShapes.get(role) ?? plainShape).map((d) => (
        <path key={d} d={placedShape(d, { x, y, scale })} />
      ))}
    </g>
  );
}

function placedShape(d: string, at: { x: number; y: number; scale: number }): string {
  const place = (start: number, way: string) => Number((start + Number(way) * at.scale).toFixed(3));
  return d.replace(/([\d.]+) ([\d.]+)/g, (_, x, y) => `${place(at.x, x)} ${place(at.y, y)}`);
}
