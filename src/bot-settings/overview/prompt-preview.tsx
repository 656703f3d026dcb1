import { ChevronDown, ChevronRight } from "lucide-react";
import { useState } from "react";
import { formatNumber } from "@/lib/language/format-number";
import type { Loading } from "@/lib/loading/use-loading";
import type { SystemPromptPreview } from "@/lib/records/bot-profile";
import { LoadingRows, SettingsCard } from "@/ui";
import { classNames } from "@/ui/class-names";
import { Hint, SourceText } from "../section-parts";

/** The system prompt that the model gets at the start of every thread. */
export function PromptPreview({ prompt }: { readonly prompt: Loading<SystemPromptPreview> }) {
  const { status, value: data } = prompt.loaded;
  const [isOpen, setOpen] = useState(false);
  return (
    <SettingsCard>
      <button
        type="button"
        aria-expanded={isOpen}
        className="-my-1 flex min-h-control w-full items-center gap-2 rounded-xs text-left"
        onClick={() => setOpen(!isOpen)}
      >
        <span className="flex-1">
          <span className="font-medium">Prompt preview</span>
          {data && (
            <span className="text-ink-secondary">
              {` · ${formatNumber(data.totalBytes)} bytes ≈ ${formatNumber(data.approxTokens)} tokens`}
            </span>
          )}
        </span>
        <ChevronDown className={classNames("size-3 text-ink-tertiary transition-transform", isOpen && "rotate-180")} />
      </button>
      {isOpen && !data && (
        <div className="mt-2">
          {status === "failed" ? <Hint>Couldn’t load the prompt preview.</Hint> : <LoadingRows label="Loading…" />}
        </div>
      )}
      {isOpen && data && (
        <div className="mt-2 grid grid-cols-1 gap-1">
          {data.sections.map(({ id, label, text, bytes }) => (
            <details key={id} className="group">
              <summary className="flex min-h-control list-none items-center gap-1.5 rounded-xs">
                <ChevronRight className="size-3 text-ink-tertiary transition-transform group-open:rotate-90" />
                <span className="flex-1">{label}</span>
                <span className="fact text-ink-secondary">{formatNumber(bytes)} bytes</span>
              </summary>
              <SourceText label={label} className="max-h-48">
                {text}
              </SourceText>
            </details>
          ))}
          {data.note && <Hint>{data.note}</Hint>}
        </div>
      )}
    </SettingsCard>
  );
}
