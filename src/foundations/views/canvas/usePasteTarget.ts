import { useEffect, useEffectEvent } from "react";
import { type PasteTargetReader, registerPasteTarget } from "../../services/pasteTargets";

/** Offers a surface to pastes while it is shown, so that they land under the pointer. */
export function usePasteTarget(enabled: boolean, reader: PasteTargetReader): void {
  const read = useEffectEvent(reader);
  useEffect(() => {
    if (!enabled) return;
    return registerPasteTarget(() => read());
  }, [enabled]);
}
