import type { Point, Size, UvPoint, Vec3 } from "../scene";
import {
  type AnyReader,
  definedFields,
  number,
  type Reader,
  type StoredRecord,
  size,
} from "./storedValues";
import { isRecord } from "./unknownValues";

/**
 * Reads records of a project file by a table of their fields. Every view relies on the record
 * types, so what a field holds must be of its type. The tables are checked against those types:
 * a new field, or a new choice of one, can't be forgotten here.
 */

type OptionalKey<T> = { [K in keyof T]-?: object extends Pick<T, K> ? K : never }[keyof T];

interface FieldTable<T> {
  /** Without one of these there is no record; `or` gives those a value that can have one. */
  needed: { [K in Exclude<keyof T, OptionalKey<T>>]: Reader<T[K]> };
  /** An unusable one is left out. */
  optional: { [K in OptionalKey<T>]-?: Reader<Exclude<T[K], undefined>> };
}

/**
 * Repairs a record in place, so that a sound one stays the same object. Fields that the table does
 * not name stay as they are.
 */
export function record<T extends object>({ needed, optional }: FieldTable<T>): Reader<T> {
  const neededFields = Object.entries<AnyReader>(needed);
  const optionalFields = new Map(Object.entries<AnyReader>(optional));
  return (value) => {
    if (!isRecord(value)) return undefined;
    for (const [key, read] of neededFields) {
      if (!readField(value, key, read)) return undefined;
    }
    for (const key of Object.keys(value)) {
      const read = optionalFields.get(key);
      if (read && !readField(value, key, read)) delete value[key];
    }
    return value as T;
  };
}

/** Names the optional fields too, with or without a value. */
export type AllFields<T> = { [K in keyof Required<T>]: T[K] };

/**
 * A record that is made anew: where a default depends on other fields, or a file holds the fields in
 * one order. Here too, a new field can't be forgotten; those without a value are left out.
 */
export function newRecord<T extends object>(fields: AllFields<T>): T {
  return definedFields(fields) as T;
}

function readField(stored: StoredRecord, key: string, read: AnyReader): boolean {
  const value = read(stored[key]);
  if (value !== undefined && value !== stored[key]) stored[key] = value;
  return value !== undefined;
}

/** The entries that can be read; a sound list stays the same object. */
export function list<T>(readEntry: Reader<T>): Reader<T[]> {
  return (value) => {
    if (!Array.isArray(value)) return undefined;
    const entries = value.map(readEntry);
    if (entries.every((entry, i) => entry !== undefined && entry === value[i])) return value;
    return entries.filter((entry) => entry !== undefined) as T[];
  };
}

/** Values under names that the user or the program made up. */
export function namedValues<T>(readEntry: Reader<T>): Reader<Record<string, T>> {
  return (value) => {
    if (!isRecord(value)) return undefined;
    for (const key of Object.keys(value)) {
      if (!readField(value, key, readEntry)) delete value[key];
    }
    return value as Record<string, T>;
  };
}

/** A value that always can be read: in the place of an unusable one stands the default. */
export function or<T>(read: Reader<T>, makeDefault: () => T): Reader<T> {
  return (value) => read(value) ?? makeDefault();
}

export const point = record<Point>({ needed: { x: number, y: number }, optional: {} });
export const uvPoint = record<UvPoint>({ needed: { u: number, v: number }, optional: {} });
export const vec3 = record<Vec3>({ needed: { x: number, y: number, z: number }, optional: {} });
export const boxSize = record<Size>({ needed: { w: size, d: size, h: size }, optional: {} });
