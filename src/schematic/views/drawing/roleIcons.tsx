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
import type { ButtonIcon } from "../../../foundations/views/controls/buttons";
import { strokeIcon } from "../../../foundations/views/markup/toolIcons";
import { roleShapes } from "./roleShapes";

/** An input, the triangle of an amplifier, and its output. */
const amplifierShape = "M2 12L7 12M7 4L7 20L19 12ZM19 12L22 12";
const AmplifierIcon = strokeIcon(<path d={amplifierShape} />);

/** A screen with one button and three lines. */
const touchPanelShape =
  "M4 4L20 4C21.1 4 22 4.9 22 6L22 18C22 19.1 21.1 20 20 20L4 20C2.9 20 2 19.1 2 18L2 6C2 4.9 2.9 4 4 4ZM6 9L10 9L10 15L6 15ZM14 9L18 9M14 12L18 12M14 15L18 15";
const TouchPanelIcon = strokeIcon(<path d={touchPanelShape} />);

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

const drawnShapes = new Map([
  ...roleShapes,
  [AmplifierIcon, [amplifierShape]],
  [TouchPanelIcon, [touchPanelShape]],
]);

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
  const shape = drawnShapes.get(roleIcon(role)) ?? [];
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
