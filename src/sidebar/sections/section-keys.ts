import { translate } from "@/lib/language/translate";
import { readStored, type StoredReader, writeStored } from "@/lib/storage/stored";

/** Names a block of the sidebar's list. A team is known by its name. */
export type SectionKey = "builtin:pinned" | "builtin:channels" | "builtin:bot-chats" | "builtin:bots" | TeamKey;

type TeamKey = `section:${string}`;

export function teamKey(name: string): TeamKey {
  return `section:${name}`;
}

export function sectionLabel(key: SectionKey): string {
  switch (key) {
    case "builtin:pinned":
      return translate("sidebar.section.pinned");
    case "builtin:channels":
      return translate("sidebar.section.channels");
    case "builtin:bot-chats":
      return translate("sidebar.section.botChats");
    case "builtin:bots":
      return translate("sidebar.section.bots");
    default:
      return key.slice(teamKey("").length);
  }
}

const LONGEST_KEY = 240;
const MOST_KEYS = 100;

/** The sections that are folded, and the order of all, as this device keeps them. */
export const COLLAPSED_SECTIONS = "opennibbbot.sidebarCollapsedSections.v1";
export const SECTION_ORDER = "opennibbbot.sidebarSectionOrder.v1";

type KeptKeys = typeof COLLAPSED_SECTIONS | typeof SECTION_ORDER;

export function readSectionKeys(kept: KeptKeys): readonly string[] {
  return readStored(kept, keyList, []);
}

export function saveSectionKeys(kept: KeptKeys, keys: readonly string[]): void {
  writeStored(kept, [...new Set(keys.filter(isKey))].slice(0, MOST_KEYS));
}

/** One bad entry makes the whole list doubtful. */
const keyList: StoredReader<readonly string[]> = (value) =>
  Array.isArray(value) && value.every(isKey) ? [...new Set(value)].slice(0, MOST_KEYS) : undefined;

function isKey(value: unknown): value is string {
  return typeof value === "string" && value.length >= 1 && value.length <= LONGEST_KEY;
}
