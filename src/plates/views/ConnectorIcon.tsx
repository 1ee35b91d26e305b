/*
 * Draws a small icon for a connector from the id of its face. XLR and D-sub ids are taken apart by
 * pattern, and their contacts are computed or looked up as points; other ids name a finished
 * picture in a table. Both ways share one component that turns points into dots, and the lines
 * take the colour of the surrounding text.
 */
import type { ReactNode } from "react";

type Place = readonly [x: number, y: number];

/** A line picture of a connector on a 20 px grid. Open dots are sockets, filled dots pins. */
export function ConnectorIcon({ face }: { face: string }) {
  return (
    <svg
      width={20}
      height={20}
      viewBox="0 0 20 20"
      aria-hidden="true"
      fill="none"
      stroke="currentColor"
      strokeWidth={1.3}
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {pictureOf(face)}
    </svg>
  );
}

function pictureOf(face: string): ReactNode {
  // The second group holds "fe" for a female connector and is undefined for a male one, so a
  // missing group means pins: xlr-3-female gives 3 poles with sockets.
  const xlr = /^xlr-(\d)-(fe)?male$/.exec(face);
  if (xlr) {
    return (
      <>
        <circle cx={10} cy={10} r={8} />
        <Contacts at={xlrContacts(Number(xlr[1]))} pins={!xlr[2]} />
      </>
    );
  }
  const dsub = /^dsub-(\d+)-(fe)?male$/.exec(face);
  if (dsub) {
    // Every count but 9 gets the layout with 15 contacts.
    return (
      <>
        <path d="M3 5.5H17A1.5 1.5 0 0 1 18.4 7.4L17 13.2A1.8 1.8 0 0 1 15.2 14.5H4.8A1.8 1.8 0 0 1 3 13.2L1.6 7.4A1.5 1.5 0 0 1 3 5.5Z" />
        <Contacts at={dsub[1] === "9" ? dsub9 : dsub15} pins={!dsub[2]} size={0.75} />
      </>
    );
  }
  // An id without a picture gives undefined, which React draws as nothing: the icon keeps its size
  // and stays empty.
  return pictures[face];
}

function Contacts({
  at,
  pins = false,
  size = 1.15,
}: {
  at: readonly Place[];
  pins?: boolean;
  size?: number;
}) {
  // The coordinates serve as the key, so no two contacts of a list may share a place.
  return at.map(([x, y]) => (
    <circle
      key={`${x} ${y}`}
      cx={x}
      cy={y}
      r={size}
      strokeWidth={pins ? 0.9 : 0.8}
      fill={pins ? "currentColor" : "none"}
    />
  ));
}

/** Round the lower half of the connector, and with six poles or more one in the middle. */
function xlrContacts(poles: number): Place[] {
  // Seven poles make a ring of six and one in the middle.
  const around = poles > 5 ? poles - 1 : poles;
  // Three contacts span a half circle. Other counts span 240 degrees, so their outer contacts
  // stand a little above the middle.
  const spread = around === 3 ? 180 : 240;
  const ring = Array.from({ length: around }, (_, i): Place => {
    // Angles run clockwise from the right, as y points down, and 90 degrees is the bottom. Three
    // poles stand at 0, 90 and 180 degrees: (14.4, 10), (10, 14.4) and (5.6, 10). The ring needs
    // at least two contacts, as the step divides by one less than their number.
    const angle = ((90 - spread / 2 + (i * spread) / (around - 1)) * Math.PI) / 180;
    return [10 + 4.4 * Math.cos(angle), 10 + 4.4 * Math.sin(angle)];
  });
  return poles > 5 ? [[10, 10], ...ring] : ring;
}

const row = (y: number, xs: readonly number[]) => xs.map((x): Place => [x, y]);
const dsub9 = [...row(8.4, [5, 7.5, 10, 12.5, 15]), ...row(11.6, [6.2, 8.7, 11.3, 13.8])];
const dsub15 = [
  ...row(8.2, [4.4, 6.3, 8.1, 10, 11.9, 13.7, 15.6]),
  ...row(11.8, [5.3, 7.2, 9.1, 10.9, 12.8, 14.7]),
];

/**
 * Built once on load and shared by all icons. Strokes only 0.1 long, as in usb3-a, show as dots
 * because the line caps are round.
 */
const pictures: Record<string, ReactNode> = {
  rca: (
    <>
      <circle cx={10} cy={10} r={8} />
      <circle cx={10} cy={10} r={4.4} />
      <Contacts at={[[10, 10]]} pins />
    </>
  ),
  bnc: (
    <>
      <circle cx={10} cy={10} r={6} />
      <path d="M4 10H1.5M16 10H18.5" />
      <Contacts at={[[10, 10]]} pins />
    </>
  ),
  nl4: (
    <>
      <circle cx={10} cy={10} r={8} />
      <path d="M8 5.2H12V8H14.8V12H12V14.8H8V12H5.2V8H8Z" />
    </>
  ),
  nl2: (
    <>
      <circle cx={10} cy={10} r={8} />
      <path d="M8.4 5.2H11.6V7.2A3.4 3.4 0 0 1 11.6 12.8V14.8H8.4V12.8A3.4 3.4 0 0 1 8.4 7.2Z" />
    </>
  ),
  ethercon: <path d="M3 4H17V12H14V16H6V12H3ZM6.5 4V7M8.8 4V7M11.2 4V7M13.5 4V7" />,
  "opticalcon-duo": (
    <>
      <rect x={2} y={5} width={16} height={10} rx={2} />
      <Contacts
        size={1.7}
        at={[
          [6.6, 10],
          [13.4, 10],
        ]}
      />
    </>
  ),
  "opticalcon-quad": (
    <>
      <rect x={2} y={3.5} width={16} height={13} rx={2} />
      <Contacts
        size={1.4}
        at={[
          [6.8, 7.4],
          [13.2, 7.4],
          [6.8, 12.6],
          [13.2, 12.6],
        ]}
      />
    </>
  ),
  "opticalcon-mtp": (
    <>
      <rect x={2} y={5} width={16} height={10} rx={1.5} />
      <path d="M5.5 8.5V11.5M7.3 8.5V11.5M9.1 8.5V11.5M10.9 8.5V11.5M12.7 8.5V11.5M14.5 8.5V11.5" />
    </>
  ),
  hdmi: <path d="M2 6H18V11L15.6 14H4.4L2 11ZM6 9.4H14" />,
  "usb-a": (
    <>
      <rect x={2} y={6} width={16} height={8} rx={1} />
      <path d="M5 9.4H15" />
    </>
  ),
  "usb3-a": (
    <>
      <rect x={2} y={6} width={16} height={8} rx={1} />
      <path d="M5 8.8H15M6 11.4H6.1M8 11.4H8.1M10 11.4H10.1M12 11.4H12.1M14 11.4H14.1" />
    </>
  ),
  "usb-b": <path d="M7 4H13L16 7V16H4V7ZM7.5 9V11M12.5 9V11" />,
  "usb3-b": <path d="M6 2.5H14V7H16V17.5H4V7H6ZM6 7H14M7.5 10.5V12.5M12.5 10.5V12.5" />,
  "usb-c": (
    <>
      <rect x={2.5} y={7} width={15} height={6} rx={3} />
      <path d="M6.5 10H13.5" />
    </>
  ),
  decora: (
    <>
      <rect x={3.5} y={1.5} width={13} height={17} rx={1.5} />
      <rect x={6.5} y={4.5} width={7} height={11} rx={0.8} />
    </>
  ),
  blank: <circle cx={10} cy={10} r={8} strokeDasharray="2.6 2.4" />,
};
