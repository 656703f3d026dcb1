import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { Button, IconButton, useCopy } from "@/ui";

const COPIED_MS = 1200;

export interface SecretRowProps {
  readonly label: string;
  readonly value: string;
}

/** A value that nobody should read over the user's shoulder, such as an address of this computer. */
export function SecretRow({ label, value }: SecretRowProps) {
  const [isRevealed, setRevealed] = useState(false);
  const { isCopied, copy } = useCopy(COPIED_MS);
  return (
    <div className="flex items-center gap-1 rounded-md bg-inset py-1.5 pr-1.5 pl-3">
      <div className="min-w-0 flex-1">
        <div className="font-semibold text-2xs text-ink-secondary uppercase tracking-wider">{label}</div>
        <div className="fact truncate">{isRevealed ? value : maskSecret(value)}</div>
      </div>
      <Button variant="plain" onClick={() => setRevealed(!isRevealed)}>
        {isRevealed ? "Hide" : "Reveal"}
      </Button>
      <IconButton
        icon={isCopied ? <Check className="text-success" /> : <Copy />}
        label={`Copy ${label}`}
        onClick={() => void copy(value)}
      />
    </div>
  );
}

/** Masks a value, except for enough characters to recognise it. */
export function maskSecret(text: string): string {
  const { length } = text;
  if (length <= 3) return "…";
  if (length <= 9) return `${text.slice(0, 3)}…`;
  return length <= 16 ? `${text.slice(0, 4)}…${text.slice(-3)}` : `${text.slice(0, 10)}…${text.slice(-6)}`;
}
