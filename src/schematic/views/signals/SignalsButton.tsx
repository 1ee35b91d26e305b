/*
 * Opens and closes the Signals window, and lets the guide do so too. The tab and the chosen signal
 * are kept here, not in the window, so they survive its closing and the guide can set them before
 * it opens. A button without an id takes no part in the guide.
 */
import { useEffect, useEffectEvent, useState } from "react";
import type { Id } from "../../../foundations/model/scene";
import { registerShowMeReveal } from "../../../foundations/services/showMeReveals";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { SignalsWindow, type SignalsWindowTab } from "./SignalsWindow";

/** What the guide points at in the window, by the tab that shows it. */
const targetsOfTab: Readonly<Record<SignalsWindowTab, readonly string[]>> = {
  formats: [
    "signalsWindow",
    "signalsWirePosition",
    "signalsCableNumbers",
    "signalOpen",
    "signalAddSignal",
    "signalAddFormat",
    "formatsTable",
    "formatCableType",
    "formatDefaultConnector",
    "formatCommonConnectors",
    "formatAddCommonConnector",
    "formatAlsoMeets",
  ],
  connectors: ["signalsConnectors", "connectorsTable", "connectorAdd"],
};

/** Opens the Signals window of a schematic pane. */
export function SignalsButton({ id }: { id?: string }) {
  const [isOpen, setOpen] = useState(false);
  const [tab, setTab] = useState<SignalsWindowTab>("formats");
  const [signalId, setSignalId] = useState<Id | null>(null);

  // An effect event sees the isOpen of the latest render, so the registration below need not be
  // renewed whenever the window opens or closes.
  const reveal = useEffectEvent((target: string) => {
    const tabs = Object.keys(targetsOfTab) as SignalsWindowTab[];
    const holder = tabs.find((name) => targetsOfTab[name].includes(target));
    if (holder) {
      setTab(holder);
      setSignalId(null);
      setOpen(true);
      return true;
    }
    // Whatever else is pointed at lies under the window.
    setOpen(false);
    // Still the value from before setOpen, so true means that a window was open and is now being
    // closed.
    return isOpen;
  });
  // The guide points at the pane whose controls have ids.
  const isInGuide = id !== undefined;
  // What the registration returns becomes the effect's cleanup, run on unmount or when the button
  // loses its id.
  useEffect(
    () => (isInGuide ? registerShowMeReveal((target) => reveal(target)) : undefined),
    [isInGuide],
  );

  return (
    <>
      <TextButton
        id={id}
        title="Set colours, lines, cable types, and the usual jack."
        tone="quiet"
        active={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        Signals
      </TextButton>
      {isOpen && (
        <SignalsWindow
          tab={tab}
          onTab={setTab}
          signalId={signalId}
          onSignal={setSignalId}
          onClose={() => setOpen(false)}
        />
      )}
    </>
  );
}
