import type { ApprovalMode } from "@/lib/records/approval";

/** The kinds of engine that know a level; every engine knows the levels that are not listed. */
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

const CODE_AGENT_ENGINES = new Set(["codex", "claudeAgent", "cursorAgent", "grokAgent", "qwenAgent"]);

export function engineSupportsApproval(driverKind: string | undefined, level: ApprovalMode): boolean {
  const engines = SUPPORTING_ENGINES[level];
  return engines === undefined || (driverKind !== undefined && engines.has(driverKind));
}

/** Whether the engine reviews actions by itself before it asks. */
export function isCodeAgentEngine(driverKind: string | undefined): boolean {
  return driverKind !== undefined && CODE_AGENT_ENGINES.has(driverKind);
}

/** Whether a change of engine asks the person anew: trust given to one provider is not carried to another. */
export function needsApprovalReconfirm(
  level: ApprovalMode,
  currentDriverKind: string | undefined,
  newDriverKind: string | undefined,
): boolean {
  if (!engineSupportsApproval(newDriverKind, level)) return true;
  return (level === "full" || level === "custom") && currentDriverKind !== newDriverKind;
}
