import type { MessageKey } from "@/lib/language/translate";

/** A milestone congratulation or a tip. */
export interface Nudge {
  readonly id: string;
  readonly label: MessageKey;
  readonly text: MessageKey;
}

/** The usage counts that milestones are based on. */
export interface Progress {
  readonly goals: number;
  readonly routines: number;
  readonly threads: number;
  readonly bots: number;
  /** When onboarding was completed, as an ISO timestamp. */
  readonly welcomedAt?: string;
}

const DAY_MS = 24 * 60 * 60 * 1000;

const MILESTONES: readonly (Nudge & { readonly isReached: (progress: Progress) => boolean })[] = [
  createMilestone("first-goal", "nudges.milestones.firstGoal", ({ goals }) => goals >= 1),
  createMilestone("first-routine", "nudges.milestones.firstRoutine", ({ routines }) => routines >= 1),
  createMilestone("ten-threads", "nudges.milestones.tenThreads", ({ threads }) => threads >= 10),
  createMilestone("team", "nudges.milestones.team", ({ bots }) => bots === 3),
];

/** One tip per day, starting on the day of onboarding. */
const TIPS = ["plan", "mascot", "goals", "quick", "today", "branch", "quiet"] as const;

/** Returns the first reached milestone that was not dismissed, or else today's tip. */
export function dueNudge(progress: Progress, dismissed: readonly string[], now = Date.now()): Nudge | undefined {
  const canShow = (id: string) => !dismissed.includes(id);
  const reached = MILESTONES.find(({ id, isReached }) => isReached(progress) && canShow(id));
  if (reached) return reached;
  const tip = TIPS[Math.floor((now - Date.parse(progress.welcomedAt ?? "")) / DAY_MS)];
  return tip && canShow(tip) ? { id: tip, label: "nudges.label.tip", text: `nudges.tips.${tip}` } : undefined;
}

function createMilestone(id: string, text: MessageKey, isReached: (progress: Progress) => boolean) {
  return { id, label: "nudges.label.nice", text, isReached } as const;
}
