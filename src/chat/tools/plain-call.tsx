import { redactSecrets } from "@shared/values/redact-secrets";
import { useMemo } from "react";
import { translate } from "@/lib/language/translate";
import type { ToolCall } from "@/lib/records/tool-call";
import { jsonRecordOf } from "@/lib/tools/json-text";
import { LongText } from "@/ui";
import { callStatus } from "./call-status";

const WELL = "overflow-y-auto rounded-md bg-inset px-3 py-2 text-ink text-sm/5";

/** A tool call's raw input, and its output with secrets masked. */
export function PlainCall({ tool }: { readonly tool: ToolCall }) {
  const { name, input = tool.summary ?? name } = tool;
  const output = useMemo(() => redactSecrets(tool.output ?? "", true), [tool.output]);
  const fields = useMemo(() => flatJsonFields(input), [input]);
  const { text: status, withoutResult, hasFailed } = callStatus(tool);
  const hint = translate("toolDetail.previewHint");
  return (
    <>
      <section>
        <h4 className="mb-1 font-medium text-xs">
          {translate("toolDetail.input")} <span className={hasFailed ? "text-danger" : undefined}>· {status}</span>
        </h4>
        {fields ? <Fields fields={fields} /> : <LongText text={input} className={`max-h-52 ${WELL}`} />}
      </section>
      <section>
        <h4 title={hint} className="mb-1 font-medium text-xs">
          {translate("toolDetail.output")}
        </h4>
        {output ? (
          <>
            <LongText text={output} className={`max-h-64 ${WELL}`} />
            <p className="mt-1.5 text-sm">{hint}</p>
          </>
        ) : (
          <p>{withoutResult}</p>
        )}
      </section>
    </>
  );
}

function Fields({ fields }: { readonly fields: readonly (readonly [string, string])[] }) {
  return (
    <dl
      dir="ltr"
      className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1 rounded-md bg-inset px-3 py-2 font-mono text-sm/5"
    >
      {fields.map(([name, value]) => (
        <div key={name} className="col-span-2 grid grid-cols-subgrid">
          <dt>{name}</dt>
          <dd className="min-w-0">
            <LongText text={value} className="max-h-40 overflow-y-auto text-ink" />
          </dd>
        </div>
      ))}
    </dl>
  );
}

const MAX_FIELDS = 8;

/** The entries of a small JSON object, as strings. Returns undefined for any other text. */
function flatJsonFields(text: string): readonly (readonly [string, string])[] | undefined {
  const fields = Object.entries(jsonRecordOf(text) ?? {});
  if (fields.length === 0 || fields.length > MAX_FIELDS) return undefined;
  return fields.map(([name, value]) => [name, typeof value === "string" ? value : JSON.stringify(value, null, 2)]);
}
