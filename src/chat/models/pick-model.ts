import { effectiveApprovalMode } from "@/lib/approvals/approval-mode";
import { needsApprovalReconfirm } from "@/lib/approvals/engine-approval";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";
import { findEngine } from "./engine-lists";

/**
 * Returns the selection after the user picked a model. The effort is kept if the engine stays the same, and a variant
 * only if the model does too.
 */
export function selectionForPick(current: ModelSelection, engine: EngineInstance, model: string): ModelSelection {
  const { instanceId, capabilities } = engine;
  const { variant, effort } = current;
  const selection = { instanceId, model };
  if (instanceId !== current.instanceId) return selection;
  if (capabilities.modelVariants) return variant && model === current.model ? { ...selection, variant } : selection;
  return effort ? { ...selection, effort } : selection;
}

/** Whether the user must confirm the approval mode again when this bot or thread moves to the engine. */
export function needsSwitchConfirmation(
  record: Bot,
  engine: EngineInstance,
  engines: readonly EngineInstance[],
): boolean {
  const current = findEngine(engines, record.modelSelection.instanceId);
  return needsApprovalReconfirm(effectiveApprovalMode(record), current?.driverKind, engine.driverKind);
}
