/** Values that each change by themselves, by a name that is the same on all devices. */
export type Entries = Readonly<Record<string, unknown>>;

/** Something of the person's that all their devices share. */
export interface SyncedStore {
  /** Its name on the platform. */
  readonly key: string;
  /** Where its entries stand in the platform's document. */
  readonly collection: string;
  /** The key of browser storage under which the device keeps it. */
  readonly storageKey: string;
  /** Nothing while it cannot be read. */
  read(): Entries | undefined;
  /** Takes over what the devices have agreed on: of what this version knows, an entry that is missing there goes. */
  apply(entries: Entries): void;
  /** Whether this version of the app knows what the entry is. Others are kept for the devices that do. */
  knows(entryKey: string): boolean;
  /** Makes one value of two that were changed apart from each other; `base` is what both had before. */
  mergeValues(entryKey: string, versions: Versions): unknown;
}

export interface Versions {
  readonly newer: unknown;
  readonly older: unknown;
  readonly base: unknown;
  /** Members that the newer side is known to have chosen, though it may have ended with what both had. */
  readonly chosen?: readonly string[];
}
