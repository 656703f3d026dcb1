import type { Platform } from "../platform";
import { openCollection } from "./collection";

/** Opens the collections of a data folder. Two owners of one file would take each other's records for history. */
export function openRecords(folder: string): Platform["records"] {
  const taken = new Set<string>();
  return (name, schema) => {
    if (taken.has(name)) throw new Error(`The records "${name}" have an owner already`);
    taken.add(name);
    return openCollection(folder, name, schema);
  };
}
