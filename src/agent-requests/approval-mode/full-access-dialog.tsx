import { ModalShell } from "@/ui";

const FULL_ACCESS_WARNING = {
  bot: "This bot can read, edit, delete files, use the internet, and control its selected computer without asking—even for potentially destructive or sensitive actions. This also applies to scheduled work and tasks delegated by your Chief or other bots. It does not enable Full access on other bots. Some providers may still require approval. Questions and separate Orvane Zoravar confirmations still wait for you. This does not grant operating-system permissions or access to accounts you have not connected.",
  thread:
    "Enable Full access for this thread only, including work delegated here. It can read, edit and delete files, use the internet, and control its selected computer without asking—even for destructive or sensitive actions. The bot default and other threads keep their approval levels. Provider safety restrictions, questions and separate Orvane Zoravar confirmations still apply.",
};

export interface FullAccessDialogProps {
  /** Whether Full access becomes the bot's default or applies to one thread. */
  readonly scope: keyof typeof FULL_ACCESS_WARNING;
  readonly onCancel: () => void;
  readonly onConfirm: () => void;
}

/** Asks for confirmation before Full access is enabled. */
export function FullAccessDialog({ scope, ...handlers }: FullAccessDialogProps) {
  return (
    <ModalShell
      open
      title="Enable Full access?"
      body={FULL_ACCESS_WARNING[scope]}
      confirmLabel="Enable full access"
      {...handlers}
    />
  );
}
