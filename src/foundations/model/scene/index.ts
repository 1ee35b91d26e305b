export type * from "./annotations";
export type * from "./common";
export type * from "./physical";
export type * from "./scene";
export type * from "./schematic";
export type * from "./sheets";
