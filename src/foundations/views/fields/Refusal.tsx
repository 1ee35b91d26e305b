import { createContext, use, useEffect, useEffectEvent, useRef, useState } from "react";
import styles from "./Refusal.module.css";

/** Takes what a field could not say itself. */
export const LostRefusals = createContext<(message: string) => void>(() => {});

/**
 * Why a field has not taken what was typed. The press that left it may have taken it away as well,
 * as one on another device does: the window then says it.
 */
export function useRefusal() {
  const say = use(LostRefusals);
  const sayLost = useEffectEvent((message: string) => say(message));
  const [refusal, setRefusal] = useState<string | null>(null);
  /** The field may be gone before it is drawn with it. */
  const latest = useRef<{ message: string; at: number } | null>(null);
  useEffect(
    () => () => {
      const { message, at } = latest.current ?? { message: "", at: -Infinity };
      if (performance.now() - at < NOTICED_MS) sayLost(message);
    },
    [],
  );
  return {
    refusal,
    refuse(typed: string, why: string): void {
      latest.current = { message: `“${typed.trim()}”: ${why}`, at: performance.now() };
      setRefusal(why);
    },
    endRefusal(): void {
      latest.current = null;
      setRefusal(null);
    },
  };
}

/** Whoever had a refusal before him for so long has read it. */
const NOTICED_MS = 1000;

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
