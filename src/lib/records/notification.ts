/** An event in a thread that needs the user's attention. */
export interface ThreadNotification {
  readonly kind: "question" | "steered" | "turn-failed" | "approval" | "done";
  readonly botId: string;
  readonly botName: string;
  readonly threadId: string;
  readonly title: string;
  /** The notification's text: one line of at most 200 characters. */
  readonly body: string;
  readonly avatarUrl?: string;
}
