import type { ApprovalMode } from "@/lib/records/approval";

/** The engine kinds that support each level. All engines support the levels that are not listed. */
const SUPPORTING_ENGINES: Partial<Record<ApprovalMode, ReadonlySet<string>>> = {
  custom: new Set(["codex"]),
  edits: new Set(["claudeAgent", "grokAgent", "antigravityAgent", "qwenAgent", "geminiAgent"]),
  full: new Set([
    "codex",
    "claudeAgent",
    "antigravityAgent",
    "cursorAgent",
    "grokAgent",
    "opencodeGo",
    "qwenAgent",
    "geminiAgent",
    "openai-compat",
    "grok",
    "minimax",
  ]),
};

export function engineSupportsApproval(driverKind: string | undefined, level: ApprovalMode): boolean {
  const engines = SUPPORTING_ENGINES[level];
  return engines === undefined || (driverKind !== undefined && engines.has(driverKind));
}

/** Whether the user must confirm the level again after an engine change. Trust in one provider does not carry over. */
export function needsApprovalReconfirm(
  level: ApprovalMode,
  currentDriverKind: string | undefined,
  newDriverKind: string | undefined,
): boolean {
  if (!engineSupportsApproval(newDriverKind, level)) return true;
  return (level === "full" || level === "custom") && currentDriverKind !== newDriverKind;
}
