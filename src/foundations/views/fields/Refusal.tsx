import { useEffect, useEffectEvent } from "react";
import styles from "./Refusal.module.css";

const REFUSAL_MS = 4000;

/**
 * Why the old value stands in the field again. It lies over what is above the field: a text that
 * made room for itself would pull the next control away from the press that has left this one.
 */
export function Refusal({ onEnd, children }: { onEnd?: () => void; children: string }) {
  const end = useEffectEvent(() => onEnd?.());
  // It stays as long as the text that it speaks of.
  const isPassing = onEnd !== undefined;
  useEffect(() => {
    if (!isPassing) return;
    const timer = setTimeout(() => end(), REFUSAL_MS);
    return () => clearTimeout(timer);
  }, [isPassing]);
  return (
    <span role="alert" className={styles.refusal}>
      {children}
    </span>
  );
}
