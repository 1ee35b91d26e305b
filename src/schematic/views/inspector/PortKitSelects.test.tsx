// @vitest-environment happy-dom
import { useState } from "react";
import { expect, test } from "vitest";
import { chooseOption, mount, passThrough } from "../../../../tests/fixtures/mount";
import type { PortKit } from "../../../signals/model/ports/portKits";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import { PortKitSelects } from "./PortKitSelects";

/**
 * The kit as last rendered. The state lives inside the component, so this is how the tests get to
 * see it.
 */
let kit: PortKit;

/**
 * Plays the parent: whatever the selects report becomes their next value, so that several choices
 * in a row build on each other. It starts without a connector.
 */
function Fields() {
  const [value, setValue] = useState<PortKit>({ signal: "audio", format: "analog-audio" });
  kit = value;
  return <PortKitSelects value={value} onChange={setValue} standards={builtInStandards} />;
}

test("a signal brings its first format, and a format its usual connector", () => {
  mount(<Fields />);
  chooseOption("Signal", "network");
  expect(kit).toEqual({ signal: "network", format: "ethernet", connector: "rj45" });
});

test("a connector that no list knows has the name that is printed on the device", () => {
  mount(<Fields />);
  chooseOption("Connector", "other");
  // The spaces around the name are typed on purpose; the expected label has lost them.
  passThrough("Connector name", " Phoenix 5-pin ");
  expect(kit).toMatchObject({ connector: "other", connectorLabel: "Phoenix 5-pin" });
  // Leaving "other" has to drop the printed name as well, and choosing the empty entry drops the
  // connector.
  chooseOption("Connector", "xlr");
  expect(kit).toEqual({ signal: "audio", format: "analog-audio", connector: "xlr" });
  chooseOption("Connector", "");
  expect(kit).toEqual({ signal: "audio", format: "analog-audio" });
});
