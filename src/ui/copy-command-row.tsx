import { Check, Copy } from "lucide-react";
import { IconButton } from "./button";
import { useCopy } from "./use-copy";

/** How long a copy button shows its confirmation. */
const COPIED_STATE_MS = 1200;

export interface CopyCommandRowProps {
  readonly command: string;
  readonly copyLabel?: string;
}

export function CopyCommandRow({ command, copyLabel = "Copy command" }: CopyCommandRowProps) {
  const { isCopied, copy } = useCopy(COPIED_STATE_MS);
  return (
    <div className="flex items-center gap-1 rounded-md bg-inset py-0.5 pr-0.5 pl-3">
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard */}
      <code tabIndex={0} className="fact min-w-0 flex-1 select-all overflow-x-auto whitespace-nowrap py-1">
        {command}
      </code>
      <IconButton
        icon={isCopied ? <Check className="text-success" /> : <Copy />}
        label={copyLabel}
        onClick={() => void copy(command)}
      />
    </div>
  );
}
