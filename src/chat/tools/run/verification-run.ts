import { startsTurn } from "@/lib/conversation/turn-reply";
import { translate } from "@/lib/language/translate";
import type { ChatMessage } from "@/lib/records/message";
import { toolIcon } from "@/lib/tools/tool-icon";
import { type CommandStep, verificationStepOf } from "./verification-step";

/** A command in the bot's last run that verified or changed something. */
export interface VerificationStep extends CommandStep {
  /** The id of the tool call's message. */
  readonly id: string;
  readonly command: string;
  readonly status: "running" | "passed" | "failed";
}

/** The steps of the latest turn. Messages sent mid-turn do not begin a new run. */
export function verificationSteps(messages: readonly ChatMessage[]): readonly VerificationStep[] {
  return messages.slice(messages.findLastIndex(isTurnStart) + 1).flatMap((message) => {
    if (message.kind !== "activity" || toolIcon(message.tool.name) !== "terminal") return [];
    const { input, summary = "", ok } = message.tool;
    const command = input?.trim() || summary;
    const step = verificationStepOf(command);
    const status = ok === undefined ? "running" : ok ? "passed" : "failed";
    return step ? { id: message.id, command, ...step, status } : [];
  });
}

/** Whether to show the panel. A run with a single unverified command is not worth it. */
export function showVerificationRun(steps: readonly VerificationStep[]): boolean {
  return steps.length > 1 || steps.some(({ verified }) => verified);
}

/** Whether the bot has proposed a skill since the run's first step. */
export function isRunStaged(messages: readonly ChatMessage[], [first]: readonly VerificationStep[]): boolean {
  const start = messages.findIndex(({ id }) => id === first?.id);
  const proposesSkill = (message: ChatMessage) =>
    message.kind === "options" && message.card.tool !== undefined && message.card.skillRequest !== undefined;
  return start >= 0 && messages.slice(start).some(proposesSkill);
}

/** The first line of the message that started the latest turn. */
export function runGoal(messages: readonly ChatMessage[]): string {
  const userMessage = messages.findLast(isTurnStart);
  const text = userMessage?.kind === "text" ? userMessage.text.trim() : "";
  return (text.split("\n")[0] ?? "").trim().slice(0, 300);
}

/** Whether the step ran a control script that has succeeded. */
export function hasVerified({ verified, status }: VerificationStep): boolean {
  return verified && status === "passed";
}

/** Returns a summary such as "3 steps · 1 verified · 1 failed". */
export function summarizeVerification(steps: readonly VerificationStep[]): string {
  const countOf = (isCounted: (step: VerificationStep) => boolean) => steps.filter(isCounted).length;
  const total = steps.length;
  const verified = countOf(hasVerified);
  const running = countOf(({ status }) => status === "running");
  const dryRuns = countOf(({ dryRun, status }) => dryRun && status !== "running");
  const failed = countOf(({ dryRun, status }) => !dryRun && status === "failed");
  return [
    total === 1 ? translate("chat.verify.stepsOne") : translate("chat.verify.stepsMany", { count: total }),
    verified > 0 && translate("chat.verify.verifiedCount", { count: verified }),
    failed > 0 && translate("chat.verify.failed", { count: failed }),
    running > 0 && translate("chat.verify.running", { count: running }),
    dryRuns === 1 && translate("chat.verify.dryRunOne"),
    dryRuns > 1 && translate("chat.verify.dryRunMany", { count: dryRuns }),
  ]
    .filter(Boolean)
    .join(" · ");
}

/** The prompt that asks the bot to save the run as a skill. */
export function verificationSkillPrompt(steps: readonly VerificationStep[], goal: string): string {
  const isVerified = steps.some(({ verified }) => verified);
  const request = isVerified
    ? [
        "Create a verification skill from the run below.",
        ...(goal ? [`Goal: ${goal}`] : []),
        "Do not re-run these steps; their results are in this thread. Use the passing ones as the recipe with their exact commands and note the failed ones as gotchas.",
      ]
    : [
        "Save the steps below as a reusable skill for my review.",
        `Goal: ${goal || "the run below"}`,
        "Keep the exact commands and note the failed ones as gotchas. Do not re-run anything.",
      ];
  return [...request, "", ...steps.map(verificationStepLine), "", ""].join("\n");
}

const MARKS = { running: "…", passed: "✓", failed: "✗" } as const;

function verificationStepLine(step: VerificationStep): string {
  const { dryRun, status, label, command } = step;
  return `${dryRun ? "[dry run]" : MARKS[status]} ${label} — ${command}${hasVerified(step) ? " (verified)" : ""}`;
}

function isTurnStart(message: ChatMessage): boolean {
  return startsTurn(message) && message.kind === "text" && message.text.trim() !== "";
}
