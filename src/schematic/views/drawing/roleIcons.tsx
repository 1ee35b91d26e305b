import {
  Antenna,
  ArrowLeftRight,
  Box,
  Cpu,
  Laptop,
  LayoutGrid,
  LogIn,
  LogOut,
  Merge,
  Monitor,
  Network,
  Projector,
  Router,
  Shuffle,
  SlidersVertical,
  Speaker,
  Split,
  Wifi,
} from "lucide-react";
import { useId } from "react";
import touchPanel from "../../../assets/touch-panel.svg";
import type { ButtonIcon } from "../../../foundations/views/controls/buttons";
import { strokeIcon } from "../../../foundations/views/markup/toolIcons";
import { roleShapes } from "./roleShapes";

/** An input, the triangle of an amplifier, and its output. */
const amplifierShape = "M2 12L7 12M7 4L7 20L19 12ZM19 12L22 12";
const AmplifierIcon = strokeIcon(<path d={amplifierShape} />);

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

const roleIcons: ReadonlyMap<string, ButtonIcon> = new Map<string, ButtonIcon>([
  ["display", Monitor],
  ["projector", Projector],
  ["source", Laptop],
  ["switcher", Shuffle],
  ["dsp", SlidersVertical],
  ["amplifier", AmplifierIcon],
  ["control", Cpu],
  ["touchpanel", TouchPanelIcon],
  ["network", Network],
  ["router", Router],
  ["access-point", Wifi],
  ["speaker", Speaker],
  ["receiver", LogIn],
  ["transmitter", LogOut],
  ["transceiver", ArrowLeftRight],
  ["antenna", Antenna],
  ["distribution", Split],
  ["splitter-combiner", Merge],
  ["button-panel", LayoutGrid],
]);

/** For buttons and lists. */
export function roleIcon(role: string): ButtonIcon {
  return roleIcons.get(role) ?? Box;
}

/** An icon without a shape here is drawn as a picture of its own, which slows drags. */
const drawnShapes = new Map([...roleShapes, [AmplifierIcon, [amplifierShape]]]);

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
  const Icon = roleIcon(role);
  const shape = drawnShapes.get(Icon);
  if (!shape) {
    return (
      <g className={className} transform={`translate(${x} ${y})`}>
        <Icon size={size} strokeWidth={strokeWidth} />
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
      {shape.map((d) => (
        <path key={d} d={placedShape(d, { x, y, scale })} />
      ))}
    </g>
  );
}

function placedShape(d: string, at: { x: number; y: number; scale: number }): string {
  const place = (start: number, way: string) => Number((start + Number(way) * at.scale).toFixed(3));
  return d.replace(/([\d.]+) ([\d.]+)/g, (_, x, y) => `${place(at.x, x)} ${place(at.y, y)}`);
}
