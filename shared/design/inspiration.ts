export type InspirationKind = "screens" | "flows" | "sections";
export type InspirationPlatform = "ios" | "web";

export interface InspirationSearch {
  readonly kind: InspirationKind;
  readonly query: string;
  /** The platform of the searched examples. Ignored for sections, which always come from websites. */
  readonly platform: InspirationPlatform;
  /** The page of results, from 1. Only flows and sections have pages. */
  readonly page: number;
  /** The ids of screens that are already shown, so that the results contain new ones. */
  readonly exclude?: readonly string[];
  /** Requests a more thorough search, which is available only for screens. */
  readonly mode?: "deep";
}

export interface InspirationItem {
  readonly id: string;
  readonly kind: "screen" | "section" | "flow";
  /** The item's name, which may be empty. */
  readonly name: string;
  readonly platform: InspirationPlatform | null;
  /** The item's page at the service. */
  readonly url: string | null;
  /** The https URL of the item's picture. */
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
