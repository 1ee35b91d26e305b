import type { Id, SchematicDevice, SchematicDocument } from "../../../foundations/model/scene";

export type DesignCheckRule =
  | "unknown-signal-class"
  | "unknown-format"
  | "unknown-connector"
  | "dangling-link"
  | "incompatible-link"
  | "cable-too-long"
  | "duplicate-cable-id"
  | "duplicate-ip"
  | "shared-jack"
  | "isolated-device"
  | "sink-without-source"
  | "gap-too-narrow";

export interface PortRef {
  deviceId: Id;
  portId: Id;
}

export interface DesignCheckIssue {
  /** The rule and its subject; unique within a page. */
  id: string;
  rule: DesignCheckRule;
  severity: "error" | "warning";
  message: string;
  deviceIds: Id[];
  linkIds: Id[];
  ports: PortRef[];
  /** The page that it was found on. */
  documentId: Id;
}

/** The devices of all pages: a wire to another page does not point at nothing. */
export interface CheckedProject {
  devices: ReadonlyMap<Id, SchematicDevice>;
  /** What the user calls them */
  names: ReadonlyMap<Id, string>;
}

/** Errors first, then page by page, then by rule and subject. */
export function compareIssues(a: DesignCheckIssue, b: DesignCheckIssue): number {
  return (
    Number(a.severity === "warning") - Number(b.severity === "warning") ||
    a.documentId.localeCompare(b.documentId) ||
    a.id.localeCompare(b.id)
  );
}

export function checkCounts(issues: readonly DesignCheckIssue[]): {
  errors: number;
  warnings: number;
} {
  const errors = issues.filter(({ severity }) => severity === "error").length;
  const warnings = issues.filter(({ severity }) => severity === "warning").length;
  return { errors, warnings };
}

/** An issue as a rule reports it: without what is the same for all, or empty. */
export type FoundIssue = Pick<DesignCheckIssue, "rule" | "severity" | "message"> & {
  subject: string;
  deviceIds?: Id[];
  linkIds?: Id[];
  ports?: PortRef[];
};

export function onPage(page: SchematicDocument, issue: FoundIssue): DesignCheckIssue {
  const { subject, deviceIds = [], linkIds = [], ports = [], ...facts } = issue;
  const id = `${facts.rule}:${subject}`;
  return { id, ...facts, deviceIds, linkIds, ports, documentId: page.id };
}

/** The items that have something in common with others, by what it is. */
export function sharing<Item>(
  items: readonly Item[],
  keyOf: (item: Item) => string | null | undefined,
): Map<string, Item[]> {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const key = keyOf(item);
    if (key) groups.set(key, [...(groups.get(key) ?? []), item]);
  }
  return new Map([...groups].filter(([, group]) => group.length > 1));
}
