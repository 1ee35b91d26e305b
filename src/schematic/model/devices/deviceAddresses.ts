import type { Id, SchematicDocument } from "../../../foundations/model/scene";
import { naturalCompare } from "../../../foundations/model/text/textRules";
import { isDeviceCopy, masterDeviceId } from "./deviceCopies";
import { refIdsOnPages } from "./deviceLabels";

/** IP addresses that two devices share by mistake. */

/** What people write where an address is not known, or not fixed. */
const placeholders: ReadonlySet<string> = new Set([
  ...["dhcp", "dhcp assigned", "via dhcp", "auto", "automatic", "dynamic", "static"],
  ...["n/a", "na", "n.a.", "none", "tbd", "tba", "unknown", "unspecified", "not set", "notset"],
  ...["ip", "ip address", "address", "xxx", "xx", "x", "-", "--", "---", "—", "–", "...", "…"],
  ...["*", "?"],
]);

/** Two addresses with the same key are one; null for a text that names no definite address. */
export function ipCompareKey(text: string): string | null {
  const words = text.trim().toLowerCase().replace(/\s+/g, " ");
  if (!words || placeholders.has(words) || /^dhcp\b\D*$/.test(words)) return null;

  const address = words.replace(/ ?\. ?/g, ".");
  if (isWildcardIpPattern(address)) return null;
  const withoutPrefix = address.replace(/\/\d{1,2}$/, "");
  if (/^\d{1,3}(\.\d{1,3}){3}$/.test(withoutPrefix)) {
    const numbers = withoutPrefix.split(".").map(Number);
    const isPlain = numbers.every((number) => number <= 255);
    const isReserved = [0, 255].some((end) => numbers.every((number) => number === end));
    return isPlain && !isReserved ? numbers.join(".") : null;
  }
  // What is left are host names, and numbers that are no address.
  return /^[\d.]+$/.test(withoutPrefix) ? null : words;
}

/** "192.168.1.x" and "10.*.*.*" stand for many addresses. */
function isWildcardIpPattern(text: string): boolean {
  const parts = text.split(".");
  return (
    parts.length >= 2 &&
    parts.length <= 4 &&
    parts.some((part) => /[x*?]/.test(part)) &&
    parts.every((part) => /^(\d{1,3}|x+|\*+|\?+)$/.test(part))
  );
}

interface SharedAddress {
  deviceId: Id;
  label: string;
  pageName: string;
}

/** The other devices that have the typed address, by the ids under which they are shown. */
export function devicesWithSameIp(
  pages: readonly Pick<SchematicDocument, "name" | "devices">[],
  { deviceId, typed }: { deviceId: Id; typed: string },
): SharedAddress[] {
  const key = ipCompareKey(typed);
  if (key === null) return [];
  const device = pages.flatMap(({ devices }) => devices).find(({ id }) => id === deviceId);
  const ownId = device ? masterDeviceId(device) : deviceId;
  const shownIds = refIdsOnPages(pages);
  return pages
    .flatMap(({ name: pageName, devices }) =>
      devices
        .filter((other) => !isDeviceCopy(other) && other.id !== ownId)
        .filter(({ ipAddress }) => ipCompareKey(ipAddress ?? "") === key)
        .map(({ id, label }) => ({ deviceId: id, label: shownIds.get(id) || label, pageName })),
    )
    .sort((a, b) => naturalCompare(a.label, b.label));
}
