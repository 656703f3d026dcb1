/** Values that are synced independently, by a key that is the same on all devices. */
export type Entries = Readonly<Record<string, unknown>>;

/** A set of user data that is synced across devices. */
export interface SyncedStore {
  /** The store's key on the platform. */
  readonly key: string;
  /** The property of the platform's document that holds the entries. */
  readonly collection: string;
  /**
   * Returns the store's entries, or undefined while it is unreadable. Values must be immutable and keep their object
   * identity while unchanged, because each is serialised only once.
   */
  read(): Entries | undefined;
  /**
   * Returns whether the last `read` may lack entries because their record was missing or unreadable, and clears this
   * flag. Such entries are then restored from the platform instead of being deleted there.
   */
  takeLoss(): boolean;
  /** Whether the store's contents are in storage. After a failed write, they are lost when the page reloads. */
  isSaved(): boolean;
  /** Replaces the store's contents with the merged entries. A known entry that is missing from them is deleted. */
  apply(entries: Entries): void;
  /** Whether this app version understands the entry. Unknown entries are preserved for devices that do. */
  knows(entryKey: string, value: unknown): boolean;
  /** Merges two independently changed values. `base` is their common ancestor. */
  mergeValues(entryKey: string, versions: Versions): unknown;
}

export interface Versions {
  readonly newer: unknown;
  readonly older: unknown;
  /** Null if the two were never synced with each other. */
  readonly base: unknown;
  /**
   * If the values are maps, the keys that the newer side has changed, including those whose value equals `base` again.
   * Known only if the newer side is this device.
   */
  readonly changedKeys?: readonly string[];
}
