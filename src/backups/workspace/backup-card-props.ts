import type { NamedAction } from "@/lib/local-api/use-named-action";

/** What the cards of the panel share: one action at a time runs in all of them. */
export interface BackupCardProps {
  readonly action: NamedAction<"export" | "preview" | "restore">;
  /** Whether the server can take no request for now. Every control is disabled then. */
  readonly isBlocked: boolean;
}
