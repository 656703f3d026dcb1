import { Check, Copy } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { IconButton } from "./button";

/** How long a copy button shows that it has copied. */
export const COPIED_STATE_MS = 1200;

export interface CopyCommandRowProps {
  readonly command: string;
  readonly copyLabel?: string;
}

/** A command to run elsewhere. */
export function CopyCommandRow({ command, copyLabel = "Copy command" }: CopyCommandRowProps) {
  const [isCopied, setCopied] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  async function copy() {
    try {
      await navigator.clipboard.writeText(command);
    } catch {
      return; // the command can still be marked by hand
    }
    clearTimeout(timer.current);
    setCopied(true);
    timer.current = setTimeout(() => setCopied(false), COPIED_STATE_MS);
  }

  return (
    <div className="flex items-center gap-1 rounded-md bg-inset py-0.5 pr-0.5 pl-3">
      <code className="fact min-w-0 flex-1 select-all overflow-x-auto whitespace-nowrap py-1">{command}</code>
      <IconButton
        icon={isCopied ? <Check className="text-success" /> : <Copy />}
        label={copyLabel}
        onClick={() => void copy()}
      />
    </div>
  );
}
