export type * from "./annotations";
export type * from "./physical";
export type * from "./scene";
export type * from "./schematic";
export type * from "./sheets";
export type * from "./values";
export type * from "./views";
