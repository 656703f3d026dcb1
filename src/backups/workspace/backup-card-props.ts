import type { NamedAction } from "@/lib/local-api/use-named-action";

/** Props shared by the panel's cards. Only one action at a time runs across all of them. */
export interface BackupCardProps {
  readonly action: NamedAction<"export" | "preview" | "restore">;
  /** Whether the server cannot accept requests for now. Every control is then disabled. */
  readonly isBlocked: boolean;
}
