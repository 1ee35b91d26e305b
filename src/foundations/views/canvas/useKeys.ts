import { use, useEffect, useEffectEvent } from "react";
import { type KeyTaker, type KeyTurn, takeKeys } from "../../services/keyTurns";
import { ActivePane } from "./paneContext";

/** Keys for a drawing, or for what lies over it. Of several panes, only the active one gets them. */
export function useKeys(turn: KeyTurn, isWanted: boolean, onKey: KeyTaker): void {
  const isActive = use(ActivePane);
  const isForPane = turn === "begun" || turn === "drawing";
  const isOn = isWanted && (isActive || !isForPane);
  const take = useEffectEvent(onKey);
  useEffect(() => {
    if (isOn) return takeKeys(turn, (event) => take(event));
  }, [turn, isOn]);
}
