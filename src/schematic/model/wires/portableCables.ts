import type {
  DevicePort,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { connectorLabelOf } from "../../../signals/model/standards/connectorLookups";
import { formatLabel, signalClassName } from "../../../signals/model/standards/signalLookups";

/** A cable that is plugged into one jack only; its other end lies free on the page. */
export function isPortableCable(link: SchematicLink): boolean {
  return link.portable === true;
}

/** What the cable is: "Audio › Analog · XLR". `ports` are the jacks at its ends. */
export function linkConnectorCaption(
  link: SchematicLink,
  ports: readonly (DevicePort | undefined)[],
  standards: SchematicStandards,
): string {
  const signal = signalClassName(link.signal, standards);
  const format = formatLabel(link.format, standards);
  const start = signal === format ? signal : `${signal} › ${format}`;
  const connectors = ports.map((port) =>
    port ? connectorLabelOf(port, standards) || "Not set" : "?",
  );
  if (connectors.every((label) => label === "Not set")) return `${start} · Connector not set`;
  return `${start} · ${connectors.join(" → ")}`;
}
