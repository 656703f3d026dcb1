import type { DesignNode } from "./types";

/** The widths at which a website can be imported. Lengths are CSS pixels; `viewport` is the height of the window. */
export const SNAPSHOT_DEVICES = {
  zoravar: { width: 1440, viewport: 900, label: "Zoravar" },
  phone: { width: 390, viewport: 844, label: "Phone" },
} as const;

export type SnapshotDevice = keyof typeof SNAPSHOT_DEVICES;

export interface WebsiteImportRequest {
  /** The address as the user typed it. The scheme may be missing, as in "example.com". */
  readonly url: string;
  readonly device: SnapshotDevice;
  /** The design's folder, which stores the pictures that a board cannot load from the site. */
  readonly folder: string;
}

/** A web page, converted to a new artboard. */
export interface WebsiteImport {
  /** The board's layers, already normalised. */
  readonly tree: DesignNode;
  readonly width: number;
  readonly height: number;
  /** The page's title, or else its host name. Never empty. */
  readonly title: string;
  /** The number of layers, the root included. */
  readonly nodes: number;
  /**
   * Whether layers were left out because the board would have had too many of them, or its file would have been too
   * large.
   */
  readonly truncated: boolean;
  /** Whether the page is taller than the board. */
  readonly cut: boolean;
  /** The names of the pictures that could not be imported. */
  readonly missing: readonly string[];
}
