import type { DesignNode } from "./types";

/** The widths that a website can be imported at. Lengths are CSS pixels; `viewport` is the height of the window. */
export const SNAPSHOT_DEVICES = {
  zoravar: { width: 1440, viewport: 900, label: "Zoravar" },
  phone: { width: 390, viewport: 844, label: "Phone" },
} as const;

export type SnapshotDevice = keyof typeof SNAPSHOT_DEVICES;

export interface WebsiteImportRequest {
  /** As the user typed it; "example.com" will do. */
  readonly url: string;
  readonly device: SnapshotDevice;
  /** The design's folder, which takes the pictures that a board cannot load from the site. */
  readonly folder: string;
}

/** A web page as a new artboard. */
export interface WebsiteImport {
  /** Normalised. */
  readonly tree: DesignNode;
  readonly width: number;
  readonly height: number;
  /** The page's title, or else its host name. Never empty. */
  readonly title: string;
  /** The number of layers, the root included. */
  readonly nodes: number;
  /** Whether layers were left out because the board would have had too many, or too large a file. */
  readonly truncated: boolean;
  /** Whether the page is taller than the board. */
  readonly cut: boolean;
  /** The names of the pictures that the board lacks. */
  readonly missing: readonly string[];
}
