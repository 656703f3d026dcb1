import { isDeepEqual } from "@shared/values/deep-equal";
import { isRecord } from "@shared/values/is-record";
import { APPROVAL_LEVELS, effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import { consumePreferencesLossFlag } from "../runtime/preferences/bot-preferences";
import { type BotPrefs, readPreferenceFields } from "../runtime/preferences/preference-fields";
import { applySyncedBotPrefs, isSyncedField, readSyncedPreferences } from "../runtime/preferences/synced-preferences";
import { mergeLists, mergeMaps } from "./merge-maps";
import type { SyncedStore, Versions } from "./synced-store";

/** Syncs the bot preferences. Each field of each bot is one entry, keyed by "<bot id>/<field>". */
export const botPreferencesStore: SyncedStore = {
  key: "bot-prefs",
  collection: "bots",
  read: readSyncedPreferences,
  takeLoss: consumePreferencesLossFlag,
  apply: applySyncedBotPrefs,
  knows: (entryKey) => entryKey.lastIndexOf("/") > 0 && isSyncedField(fieldOf(entryKey)),
  mergeValues(entryKey, versions) {
    const field = fieldOf(entryKey);
    if (field === "approvalRules") return mergeApprovalRules(versions);
    if (field === "alwaysAllow") return mergeAllowedTools(versions);
    if (field === "threadApprovals") return mergeThreadApprovals(versions);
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

type ThreadApprovals = NonNullable<BotPrefs["threadApprovals"]>;

/**
 * Merges the approvals of threads. If both sides have changed those of a thread, the newer side wins, but it does not
 * restore what the other one has revoked: tools that both had allowed, or a level that the newer side has only kept.
 */
function mergeThreadApprovals(versions: Versions): unknown {
  const merged = mergeMaps(versions);
  if (!isRecord(merged)) return merged;
  const parse = (value: unknown): ThreadApprovals =>
    readPreferenceFields({ threadApprovals: value }).threadApprovals ?? {};
  const [newer, older, base] = [parse(versions.newer), parse(versions.older), parse(versions.base)];
  const members = Object.entries(merged).map(([threadId, approvals]) => {
    const [ours, theirs, before] = [newer[threadId], older[threadId], base[threadId]];
    const isChangedByBoth = ours && theirs && before && !isDeepEqual(ours, before);
    if (!isChangedByBoth || !isRecord(approvals)) return [threadId, approvals] as const;
    return [threadId, { ...approvals, ...revocations(ours, theirs, before) }] as const;
  });
  return Object.fromEntries(members);
}

type Approvals = NonNullable<ThreadApprovals[string]>;

/** What `theirs` has made stricter than `before`, and `ours` has not changed. */
function revocations(ours: Approvals, theirs: Approvals, before: Approvals): Approvals {
  const level = effectiveApprovalMode(theirs);
  const isKept = effectiveApprovalMode(ours) === effectiveApprovalMode(before);
  const isStricter = APPROVAL_LEVELS.indexOf(level) < APPROVAL_LEVELS.indexOf(effectiveApprovalMode(ours));
  const removed = before.alwaysAllow?.filter((tool) => theirs.alwaysAllow?.includes(tool) === false) ?? [];
  return {
    ...(isKept && isStricter && { approvalMode: level, autoApprove: theirs.autoApprove === true }),
    ...(removed.length > 0 && { alwaysAllow: ours.alwaysAllow?.filter((tool) => !removed.includes(tool)) ?? [] }),
  };
}

function fieldOf(entryKey: string): string {
  return entryKey.slice(entryKey.lastIndexOf("/") + 1);
}
