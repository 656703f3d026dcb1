/**
 * A permission request or question of the agent, in the form that the page renders. The agent waits for the response.
 */
export type PermissionCard = QuestionCard | PlanCard | ToolCard;

interface QuestionCard {
  readonly kind: "question";
  readonly badge: string;
  readonly title: string;
  readonly questions: readonly PermissionQuestion[];
  readonly buttons: readonly [];
}

interface PlanCard {
  readonly kind: "plan";
  readonly badge: string;
  readonly title: string;
  readonly description: string;
  /** The plan's text, in Markdown. */
  readonly plan: string;
  readonly buttons: readonly PermissionButton[];
}

interface ToolCard {
  readonly kind: "tool";
  readonly badge: string;
  readonly title: string;
  readonly description: string;
  /** The whole command, path or input of the tool call. It may have several lines or be empty. */
  readonly preview: string;
  readonly buttons: readonly PermissionButton[];
}

export interface PermissionButton {
  readonly id: string;
  readonly label: string;
  readonly tone: "primary" | "outline" | "ghost";
}

export interface PermissionQuestion {
  /** The key under which the answer to this question is returned. */
  readonly header: string;
  readonly question: string;
  readonly options: readonly { readonly label: string; readonly description?: string }[];
  readonly multiSelect: boolean;
  /** Whether the user may type an answer. */
  readonly allowOther: boolean;
}

/** The maximum length of the answer to one question, in characters. */
export const MAX_ANSWER_LENGTH = 2000;

/** The user's response to a card. `true` allows and `false` denies, whichever buttons the card has. */
export type PermissionChoice =
  | boolean
  | { readonly button: string }
  | { readonly answers: Readonly<Record<string, string>> }
  | { readonly dismiss: true };
