/** How much a bot may do without asking, from the most careful level on. */
export type ApprovalMode = "ask" | "edits" | "auto" | "full" | "custom";

/** What a request for permission wants to do; each kind can have a rule of its own. */
export type ActionKind = "send" | "delete" | "edit" | "run" | "web" | "computer" | "self" | "other";

export type ApprovalChoice = "ask" | "allow" | "block";

/** A kind without an entry follows the approval level. */
export type ApprovalRules = Readonly<Partial<Record<ActionKind, ApprovalChoice>>>;
