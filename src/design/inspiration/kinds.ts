import type { InspirationItem, InspirationKind, InspirationPlatform } from "@shared/design/inspiration";

export const INSPIRATION_KINDS: readonly {
  readonly value: InspirationKind;
  readonly label: string;
  readonly placeholder: string;
}[] = [
  { value: "screens", label: "Screens", placeholder: "Describe the screen you're looking for…" },
  { value: "flows", label: "Flows", placeholder: "A journey, like onboarding or checkout…" },
  { value: "sections", label: "Sections", placeholder: "A part of a website, like a pricing table…" },
];

export const PLATFORM_NAMES: Readonly<Record<InspirationPlatform, string>> = { ios: "iOS", web: "Web" };

/**
 * Returns the platform of a search result. Sections are always from websites. A screen or flow without a platform is
 * from the one that was searched.
 */
export function platformOf({ kind, platform }: InspirationItem, searched: InspirationPlatform): InspirationPlatform {
  return kind === "section" ? "web" : (platform ?? searched);
}
