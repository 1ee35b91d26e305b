/*
 * Models schematic pages as a graph held together by ids. Devices carry their ports, and a link
 * names a device and a port at its ends, so tracing a cable means looking both up. Ports and links
 * also name a signal and a format, which the standards describe, while a device's `productId`
 * leads to its product. `Id` is a plain string, so the compiler doesn't notice when an id of one
 * kind is put in place of another.
 */
import type { SheetAnnotation } from "./annotations";
import type { ColorHex, Direction, Id, PaperSizeId, Point, RackWidth, Size } from "./values";

export type SignalLineStyle = "solid" | "dashed" | "dotted" | "dashDot";
export interface SignalClass {
  id: Id;
  name: string;
  color: ColorHex;
  lineStyle: SignalLineStyle;
  lineWeight: number;
  labelPrefix?: string;
  legendOrder?: number;
  group?: string;
}
export interface FormatCable {
  partNumber?: string;
  copperType?: string;
  fiberType?: string;
  conductors?: number;
  maxLengthFt?: number;
}
/**
 * Belongs to a class through `signalId`. The class must have a colour, line style and line weight;
 * here they are optional, so a reader has to allow for a format without them.
 */
export interface SignalFormat {
  id: Id;
  label: string;
  signalId: Id;
  defaultConnector?: Id;
  connectors?: Id[];
  compatibleWith?: Id[];
  color?: ColorHex;
  lineStyle?: SignalLineStyle;
  lineWeight?: number;
  labelPrefix?: string;
  cable?: FormatCable;
}
export interface ConnectorDef {
  id: Id;
  label: string;
  group: string;
  aliases?: string[];
}
export interface PortTemplate {
  id: Id;
  label: string;
  formatId: Id;
  connectorId?: Id;
  defaultDirection: Direction;
  names: Record<Direction, string>;
}
export interface SchematicStandards {
  signalClasses: SignalClass[];
  formats: SignalFormat[];
  connectors: ConnectorDef[];
  portTemplates: PortTemplate[];
}

export interface PortSpec {
  name: string;
  direction: Direction;
  signal: Id;
  format: Id;
  connector?: Id;
  connectorLabel?: string;
}
/** Its id is the device's id, "-" and a suffix. */
export interface DevicePort extends PortSpec {
  /**
   * On device "d1" a port id may be "d1-a". A device copied under a new id needs new port ids too,
   * and links to the copy must use them.
   */
  id: Id;
  facesPeer?: true;
}
export interface SchematicDevice {
  id: Id;
  productId: Id;
  role: string;
  label: string;
  position: Point;
  ports: DevicePort[];
  refId?: string;
  deviceType?: string;
  manufacturer?: string;
  partNumber?: string;
  ipAddress?: string;
  showIpAddress?: boolean;
  hideUnusedPorts?: boolean;
  portGroupOrder?: string[];
  bridgedSpeakerPairs?: [plus: Id, ret: Id][];
  assignedRackId?: Id;
  elevationComponentId?: Id;
  planComponentId?: Id;
  /** What stood for it, and its rack, until they were deleted: older versions of rooms still have them. */
  formerComponentIds?: Id[];
  formerRackId?: Id;
  rackMountable?: boolean;
  ruCount?: number;
  rackWidth?: RackWidth;
  sizeIn?: Size;
  wallplateId?: Id;
  /** Tells the places of one wall plate apart, from 1. It stays when another place goes. */
  placeNumber?: number;
  impersonatesId?: Id;
  groupId?: Id;
}
/**
 * The two ids belong together: changing the device alone would leave a port id that begins with
 * another device's id.
 */
export interface LinkEnd {
  deviceId: Id;
  portId: Id;
  side?: "left" | "right";
  flagAt?: Point;
  flagTurnX?: number;
  bridgeReturnPortId?: Id;
}
export interface SchematicLink {
  id: Id;
  from: LinkEnd;
  to?: LinkEnd;
  signal: Id;
  format: Id;
  reason?: string;
  forced?: boolean;
  cableId?: string;
  cableType?: string;
  lengthFt?: number;
  renderMode: "line" | "tag";
  tag?: string;
  combineId?: Id;
  portable?: boolean;
  freeAt?: Point;
  labelT?: number;
  manualLineRoute?: boolean;
  customPoints?: Point[];
  customMidX?: number;
}
export type CableLabelPlacement = "center" | "ends" | "none";
/**
 * Common to a page and its versions. The page shares its lists with its current version, so
 * putting a new array on one of them alone would part them.
 */
export interface SchematicContent {
  devices: SchematicDevice[];
  links: SchematicLink[];
  annotations: SheetAnnotation[];
  cableLabelPlacement?: CableLabelPlacement;
  drawOrder?: Id[];
}
export interface SchematicVersion extends SchematicContent {
  id: Id;
  label: string;
  createdAt: number;
}
export interface SchematicDocument extends SchematicContent {
  id: Id;
  name: string;
  versions: SchematicVersion[];
  currentVersionId: Id;
  boundaryPageSize?: PaperSizeId;
  cableNumberScope?: "page";
}

export interface ProductPort extends PortSpec {
  id: Id;
}
export interface Product {
  id: Id;
  displayName: string;
  category: string[];
  role: string;
  description?: string;
  manufacturer?: string;
  model?: string;
  ruCount?: number;
  rackMountable?: boolean;
  rackWidth?: RackWidth;
  sizeIn?: Size;
  ports: ProductPort[];
}
