import { type MessageKey, translate } from "@/lib/language/translate";
/** The type of an item from which a new bot is made. */
export const PROJECT_TYPE = "registry:project";

export interface MarketplaceItem {
  readonly id: string;
  readonly name: string;
  /** May be empty. */
  readonly title: string;
  readonly type: string;
  /** May be empty. */
  readonly description: string;
  readonly marketplaceLabel: string;
  readonly owner?: string;
  readonly fileCount: number;
  readonly capabilities?: ItemCapabilities;
  /** The names of the items that this one also installs. */
  readonly dependencies?: readonly string[];
  readonly sourceUrl?: string;
}

/** The names of what an item requires. */
export interface ItemCapabilities {
  readonly secrets?: readonly string[];
  readonly connectors?: readonly string[];
  readonly tools?: readonly string[];
}

/** Texts may be empty. */
export interface MarketplaceItemData {
  readonly capabilities?: ItemCapabilities;
  readonly projectAgents?: readonly { readonly name: string; readonly title: string; readonly description: string }[];
  readonly projectTriggers?: readonly { readonly slug: string; readonly description: string }[];
  readonly dependencyItems?: readonly Pick<MarketplaceItem, "id" | "name" | "title" | "type">[];
  readonly files?: readonly { readonly target: string }[];
  readonly readme?: string;
}

const TYPE_LABELS: ReadonlyMap<string, MessageKey> = new Map([
  ["registry:skill", "marketplace.type.skill"],
  [PROJECT_TYPE, "marketplace.type.project"],
  ["registry:template", "marketplace.type.template"],
  ["registry:agent", "marketplace.type.agent"],
  ["registry:command", "marketplace.type.command"],
]);

export function marketplaceTypeLabel(type: string): string {
  const key = TYPE_LABELS.get(type);
  return key ? translate(key) : type.replace(/^registry:/, "");
}

export function itemTitle({ title, name }: Pick<MarketplaceItem, "title" | "name">): string {
  return title || name;
}

/** The names of the connections and secrets that the user will be asked for. */
export function itemRequirements({ capabilities }: Pick<MarketplaceItem, "capabilities">): readonly string[] {
  return [...(capabilities?.connectors ?? []), ...(capabilities?.secrets ?? [])];
}
