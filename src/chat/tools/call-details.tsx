import { withoutBidiOverrides } from "@shared/values/bidi-controls";
import { useMemo } from "react";
import { translate } from "@/lib/language/translate";
import type { ToolCall } from "@/lib/records/tool-call";
import { Fold } from "@/ui";
import { CodeModeCalls } from "./code-mode-calls";
import { PlainCall } from "./plain-call";
import { toolResultView } from "./results/tool-result-view";

/**
 * The body of an expanded tool call: a formatted result if there is one, with the raw input and output under Details.
 */
export function CallDetails({ tool: call }: { readonly tool: ToolCall }) {
  const tool = useMemo(() => withoutReversedLetters(call), [call]);
  const view = useMemo(() => toolResultView(tool), [tool]);
  return (
    <div className="mt-1 mb-3 ml-2.25 grid gap-2.5 border-l border-l-(--line) pl-5 text-ink-secondary">
      {tool.calls && <CodeModeCalls calls={tool.calls} />}
      {view ? (
        <>
          <div className="text-ink">{view}</div>
          <Fold summary={translate("toolDetail.details")} className="gap-1 text-sm">
            <div className="mt-2 grid gap-2.5">
              <PlainCall tool={tool} />
            </div>
          </Fold>
        </>
      ) : (
        <PlainCall tool={tool} />
      )}
    </div>
  );
}

/** Invisible characters can reverse letters, which could disguise a command or a file name. */
function withoutReversedLetters(call: ToolCall): ToolCall {
  const readable = (text: string | undefined) => text && withoutBidiOverrides(text);
  return {
    ...call,
    summary: readable(call.summary),
    input: readable(call.input),
    output: readable(call.output),
    calls: call.calls?.map((subCall) => ({ ...subCall, input: readable(subCall.input) })),
  };
}
