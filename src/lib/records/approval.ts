/** How much a bot may do without asking, strictest level first. */
export type ApprovalMode = "ask" | "edits" | "auto" | "full" | "custom";

/** The category of a permission request. Each category can have its own rule. */
export type ActionKind = "send" | "delete" | "edit" | "run" | "web" | "computer" | "self" | "other";

export type ApprovalChoice = "ask" | "allow" | "block";

/** The user's rules by category. A category without an entry follows the approval level. */
export type ApprovalRules = Readonly<Partial<Record<ActionKind, ApprovalChoice>>>;
