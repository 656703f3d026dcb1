import { translate } from "@/lib/language/translate";
import type { SubCall } from "@/lib/records/tool-call";
import { ToolIcon } from "@/ui";
import { classNames } from "@/ui/class-names";

/** Lists the tool calls that a bot's script made. */
export function CodeModeCalls({ calls }: { readonly calls: readonly SubCall[] }) {
  return (
    <section data-testid="code-mode-calls">
      <h4 className="mb-1 font-medium text-xs">{translate("toolDetail.calls")}</h4>
      <ul>
        {calls.map(({ name, ok, input }, index) => (
          <li
            // biome-ignore lint/suspicious/noArrayIndexKey: the calls have no ids and are never reordered
            key={index}
            data-testid="code-mode-call"
            className="flex min-h-6 min-w-0 items-center gap-2 text-sm"
          >
            <ToolIcon
              name={name.replace(/^.*[./]/, "")}
              failed={ok === false}
              className={classNames("size-3", ok === false && "text-danger")}
            />
            <span dir="ltr" className="flex-none font-mono text-ink">
              {name}
            </span>
            {input && (
              <span dir="ltr" title={input} className="min-w-0 flex-1 truncate font-mono">
                {input}
              </span>
            )}
            <span className={classNames("ms-auto flex-none", ok === false && "text-danger")}>
              {translate(ok === undefined ? "toolDetail.running" : ok ? "toolDetail.completed" : "toolDetail.failed")}
            </span>
          </li>
        ))}
      </ul>
    </section>
  );
}
