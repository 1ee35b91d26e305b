import { isRecord } from "../../foundations/model/files/unknownValues";
import type { Scene, SchematicStandards } from "../../foundations/model/scene";
import { readStoredJson } from "../../foundations/services/pageStorage";
import {
  defaultConnectors,
  defaultFormats,
  defaultPortTemplates,
  defaultSignalClasses,
  defaultStandards,
} from "../model/standards/defaultStandards";

/**
 * The signal standards of the open project, for models that look up a format or a connector
 * without being handed the scene. The store installs the provider once, at start.
 */

type StandardsProvider = () => Scene["schematicStandards"];

let provideStandards: StandardsProvider = () => undefined;

export function setStandardsProvider(provider: StandardsProvider): void {
  provideStandards = provider;
}

/**
 * The standards that every look-up works on: the given ones, else the open project's, else the
 * built-in ones. A project whose list was emptied reads the built-in list. Read-only.
 */
export function currentStandards(standards?: SchematicStandards): SchematicStandards {
  const own = standards ?? provideStandards();
  if (!own) return defaultStandards();

  // The same record comes back when nothing is missing, so that callers can cache by identity.
  const complete =
    own.signalClasses?.length &&
    own.formats?.length &&
    own.connectors?.length &&
    own.portTemplates?.length;
  if (complete) return own;

  return {
    signalClasses: own.signalClasses?.length ? own.signalClasses : defaultSignalClasses,
    formats: own.formats?.length ? own.formats : defaultFormats,
    connectors: own.connectors?.length ? own.connectors : defaultConnectors,
    portTemplates: own.portTemplates?.length ? own.portTemplates : defaultPortTemplates,
  };
}

const signalColorsKey = "ondrel.schematic.signalColors.v1";

/** The standards in the signal colours that this user keeps on this machine, if any. */
export function applyStoredSignalColors(standards: SchematicStandards): SchematicStandards {
  const stored = readStoredJson(signalColorsKey);
  if (!isRecord(stored)) return standards;

  const signalClasses = standards.signalClasses.map((signalClass) => {
    const color = stored[signalClass.id];
    return typeof color === "string" && /^#[0-9a-fA-F]{6}$/.test(color)
      ? { ...signalClass, color }
      : signalClass;
  });
  return { ...standards, signalClasses };
}
