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

/** An input, the triangle of an amplifier, and its output. */
const AmplifierIcon = strokeIcon(<path d="M2 12h5M7 4v16l12-8zM19 12h3" />);

/** A picture of its own, filled with the colour of the text. */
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

export function roleIcon(role: string): ButtonIcon {
  return roleIcons.get(role) ?? Box;
}
