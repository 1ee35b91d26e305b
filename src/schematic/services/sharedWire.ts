import { create } from "zustand";
import type { WireStart } from "../model/editor/portPicks";

/**
 * Where the wire that is being drawn begins. All panes share it: a wire may begin on the page of one
 * and end on that of another.
 */
export const useSharedWire = create<{ start: WireStart | null }>(() => ({ start: null }));
