import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { formatTokenCount } from "@/lib/usage/usage";
import { useAppStore, useDispatch } from "@/store";
import { Chip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { type ContextFill, contextFill, usageDetails, usageLabel } from "./thread-usage";

const TONES: Readonly<Record<ContextFill["tone"], string | undefined>> = {
  quiet: undefined,
  warning: "text-warning",
  danger: "text-danger",
};

/** Shows the open thread's cost or token usage, and opens the bot's usage. */
export function UsageChip({ bot }: { readonly bot: Bot }) {
  const dispatch = useDispatch();
  const usage = bot.tasks.find(({ threadId }) => threadId === bot.threadId)?.usage;
  const billing = useAppStore(
    ({ instances }) =>
      instances.find(({ instanceId }) => instanceId === bot.modelSelection.instanceId)?.snapshot.billing,
  );
  const label = usage && usageLabel(usage);
  if (!usage || !label) return null;
  const fill = contextFill(usage);
  return (
    <span title={usageDetails(usage, billing)}>
      <Chip onClick={() => dispatch({ type: "toggleSettings", open: true, section: "usage" })}>
        <span className="fact @max-3xl:hidden">{label}</span>
        <span className="fact @3xl:hidden">{usageLabel(usage, true)}</span>
        {fill && (
          <span className={classNames("@max-3xl:hidden", TONES[fill.tone])}>
            {translate("chat.usage.contextShort", {
              value: fill.percent === undefined ? formatTokenCount(fill.tokens) : `${fill.percent}%`,
            })}
          </span>
        )}
      </Chip>
    </span>
  );
}
