import type { MessageKey } from "@/lib/language/translate";

export type CheckInChoice = "daily" | "weekly" | "none";

interface GoalSuggestion {
  readonly label: MessageKey;
  /** English in every language, like everything that bots read. */
  readonly goal: string;
  readonly checkIn: CheckInChoice;
}

export const GOAL_SUGGESTIONS: readonly GoalSuggestion[] = [
  {
    label: "responsibilities.ideas.inbox",
    goal: "Watch my Gmail: flag anything urgent or from a real person, and draft replies I can send",
    checkIn: "daily",
  },
  {
    label: "responsibilities.ideas.day",
    goal: "Look at my Google Calendar each morning: what's on, what to prepare, and any clashes",
    checkIn: "daily",
  },
  {
    label: "responsibilities.ideas.weekly",
    goal: "Every week, sum up what got done, what slipped, and what's next",
    checkIn: "weekly",
  },
];
