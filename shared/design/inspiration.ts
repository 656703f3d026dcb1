export type InspirationKind = "screens" | "flows" | "sections";
export type InspirationPlatform = "ios" | "web";

export interface InspirationSearch {
  readonly kind: InspirationKind;
  readonly query: string;
  /** Ignored for sections, which are always parts of websites. */
  readonly platform: InspirationPlatform;
  /** For flows and sections, from 1. */
  readonly page: number;
  /** The screens that are shown already. */
  readonly exclude?: readonly string[];
  /** Only screens can be searched more deeply. */
  readonly mode?: "deep";
}

export interface InspirationItem {
  readonly id: string;
  readonly kind: "screen" | "section" | "flow";
  /** May be empty. */
  readonly name: string;
  readonly platform: InspirationPlatform | null;
  /** The item's page at the service. */
  readonly url: string | null;
  /** An https address. */
  readonly image: string | null;
  /** The steps of a flow, in any order. */
  readonly screens?: readonly InspirationStep[];
}

export interface InspirationStep {
  readonly id: string;
  readonly image: string | null;
  readonly position: number;
}

export interface InspirationResults {
  readonly kind: InspirationKind;
  readonly hasMore: boolean;
  readonly items: readonly InspirationItem[];
}
