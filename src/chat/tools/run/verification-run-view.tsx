import { useMemo, useState } from "react";
import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import type { Bot } from "@/lib/records/bot";
import { skillAuthoringEnabled } from "@/lib/settings/skill-authoring";
import { activeBranch } from "@/lib/threads/active-branch";
import { useAppStore } from "@/store";
import { VerificationPanel } from "./verification-panel";
import {
  isRunStaged,
  runGoal,
  showVerificationRun,
  verificationSkillPrompt,
  verificationSteps,
} from "./verification-run";

/** Shows the thread's last run above the composer, from the end of the turn until the user dismisses it. */
export function VerificationRun({ bot }: { readonly bot: Bot }) {
  const { messages, activeLeafId } = bot;
  // A bot that is waiting for the user has not finished its run.
  const isAtWork = bot.busy || bot.activity === "waiting-on-you";
  const canAuthorSkills = useAppStore(
    ({ config, instances }) =>
      skillAuthoringEnabled(config) &&
      instances.find(({ instanceId }) => instanceId === bot.modelSelection.instanceId)?.capabilities.agentsMcp === true,
  );
  const [dismissedIds, setDismissedIds] = useState<readonly string[]>([]);
  const branch = useMemo(
    () => (isAtWork ? [] : activeBranch({ messages, activeLeafId })),
    [isAtWork, messages, activeLeafId],
  );
  const steps = useMemo(() => verificationSteps(branch), [branch]);
  const lastId = steps.at(-1)?.id;
  if (!lastId || dismissedIds.includes(lastId) || !showVerificationRun(steps)) return null;

  function draftSkillPrompt() {
    appendToDraft(botDraftId(bot.id, bot.threadId), verificationSkillPrompt(steps, runGoal(branch)));
    focusComposerEnd();
  }
  const canSave =
    canAuthorSkills &&
    steps.some(({ status }) => status === "passed") &&
    steps.every(({ status }) => status !== "running");
  return (
    <VerificationPanel
      key={lastId}
      steps={steps}
      folded
      canSave={canSave}
      staged={isRunStaged(branch, steps)}
      onSave={draftSkillPrompt}
      onDismiss={() => setDismissedIds([...dismissedIds, lastId])}
    />
  );
}
