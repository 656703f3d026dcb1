import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { SearchHit } from "@/lib/records/search-hit";
import { foldText } from "@/lib/text/fold-text";

export type PaletteEntry =
  | { readonly kind: "bot"; readonly bot: Bot }
  | { readonly kind: "group"; readonly group: Group }
  | { readonly kind: "message"; readonly hit: SearchHit };

export interface Found {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
  readonly hits: readonly SearchHit[];
}

/** The entries that match a query, in display order. */
export function paletteEntries({ bots, groups, hits }: Found, query: string): readonly PaletteEntry[] {
  const visible = bots.filter(({ hidden }) => !hidden);
  return [
    ...filterByName(visible, query).map((bot) => ({ kind: "bot", bot }) as const),
    ...filterByName(groups, query).map((group) => ({ kind: "group", group }) as const),
    ...hits.map((hit) => ({ kind: "message", hit }) as const),
  ];
}

/** Filters by name. Prefix matches come before other substring matches. */
function filterByName<Named extends { readonly name: string }>(
  items: readonly Named[],
  query: string,
): readonly Named[] {
  const matchIndexOf = ({ name }: Named) => foldText(name).indexOf(query);
  return [...items.filter((item) => matchIndexOf(item) === 0), ...items.filter((item) => matchIndexOf(item) > 0)];
}
