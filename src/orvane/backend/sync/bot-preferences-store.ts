import { isRecord } from "@shared/values/is-record";
import { arePreferencesSaved, consumePreferencesLossFlag } from "../runtime/preferences/bot-preferences";
import { applySyncedBotPrefs, isSyncedField, readSyncedPreferences } from "../runtime/preferences/synced-preferences";
import { applyToTeams } from "../runtime/teams/teams";
import { mergeLists, mergeMaps } from "./merge-maps";
import type { SyncedStore, Versions } from "./synced-store";

/** Syncs the bot preferences. Each field of each bot is one entry, keyed by "<bot id>/<field>". */
export const botPreferencesStore: SyncedStore = {
  key: "bot-prefs",
  collection: "bots",
  read: readSyncedPreferences,
  takeLoss: consumePreferencesLossFlag,
  isSaved: arePreferencesSaved,
  apply: (agreed) => applyToTeams(() => applySyncedBotPrefs(agreed)),
  knows: (entryKey) => entryKey.lastIndexOf("/") > 0 && isSyncedField(fieldOf(entryKey)),
  mergeValues(entryKey, versions) {
    const field = fieldOf(entryKey);
    if (field === "approvalRules") return mergeApprovalRules(versions);
    if (field === "alwaysAllow") return mergeAllowedTools(versions);
    if (field === "folders") return mergeLists(versions, (folder) => isRecord(folder) && folder.id);
    if (field === "computerAutoRun" && versions.base === null) return versions.newer && versions.older;
    if (!field.startsWith("thread")) return versions.newer;
    // The "thread…" fields are maps by thread id and merge per thread; `threadReplies` also merges per message.
    return mergeMaps(versions, field === "threadReplies" ? 2 : 1);
  },
};

const STRICTEST_FIRST = ["block", "ask", "allow"];

/** Merges approval rules by category. Between devices that have never synced their rules, the stricter rule wins. */
function mergeApprovalRules(versions: Versions): unknown {
  const { newer, older, base } = versions;
  const merged = mergeMaps(versions);
  if (base !== null || !isRecord(merged) || !isRecord(newer) || !isRecord(older)) return merged;
  const strictest = (kind: string) => STRICTEST_FIRST.find((rule) => newer[kind] === rule || older[kind] === rule);
  return Object.fromEntries(Object.entries(merged).map(([kind, rule]) => [kind, strictest(kind) ?? rule]));
}

/**
 * Merges the tools that run without asking, so that one device's addition does not restore what another has removed.
 * Between devices that have never synced them, only the tools that both allow remain.
 */
function mergeAllowedTools(versions: Versions): unknown {
  const { newer, older, base } = versions;
  if (base !== null || !Array.isArray(newer) || !Array.isArray(older)) return mergeLists(versions, (tool) => tool);
  return newer.filter((tool) => older.includes(tool));
}

function fieldOf(entryKey: string): string {
  return entryKey.slice(entryKey.lastIndexOf("/") + 1);
}
