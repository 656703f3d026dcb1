import type { Bot } from "@/lib/records/bot";
import type { SettingsHistoryRow } from "@/lib/records/bot-profile";
import { shortDateOrTime } from "@/lib/time/recency";
import { Banner, Button, ErrorLine, LoadingRows, SettingsCard } from "@/ui";
import { Hint, RowList } from "../section-parts";
import { HISTORY_LIMIT, useSettingsHistory } from "./use-settings-history";

const NOT_RESTORABLE = "The exact previous instructions are unavailable, so this change cannot be undone.";

export function BotHistorySection({ bot }: { readonly bot: Bot }) {
  const { loaded, reload, rollingBack, onRollback, rollbackUi } = useSettingsHistory(bot);
  const rows = loaded.value?.rows;
  if (!rows && loaded.status === "failed") {
    return (
      <Banner details={loaded.reason} action={<Button onClick={reload}>Try again</Button>}>
        Couldn’t load history.
      </Banner>
    );
  }
  return (
    <>
      {rollbackUi}
      {loaded.status === "failed" && <ErrorLine text="Couldn’t refresh history." />}
      <SettingsCard>
        {!rows && <LoadingRows label="Loading…" />}
        {rows?.length === 0 && (
          <Hint>
            {bot.threadId ? "No changes recorded yet." : "The history begins with your first message to this bot."}
          </Hint>
        )}
        <RowList>
          {rows
            ?.toSorted((one, other) => other.at - one.at)
            .map((row) => (
              <HistoryRow key={row.id} row={row} isBusy={rollingBack} onRollback={onRollback} />
            ))}
        </RowList>
        {rows && rows.length >= HISTORY_LIMIT && <Hint>Older entries are not listed.</Hint>}
      </SettingsCard>
    </>
  );
}

interface HistoryRowProps {
  readonly row: SettingsHistoryRow;
  readonly isBusy: boolean;
  readonly onRollback: (id: string) => void;
}

function HistoryRow({ row, isBusy, onRollback }: HistoryRowProps) {
  const { id, at, actor, via, summary, field, canRestore, restoreUnavailableReason } = row;
  return (
    <li className="grid grid-cols-1 justify-items-start gap-2">
      <p className="wrap-anywhere text-sm">
        <span className="text-ink-secondary">{`${shortDateOrTime(at)} · ${actor} via ${via} · `}</span>
        {summary}
      </p>
      {field === "soul" && canRestore && (
        <Button disabled={isBusy} onClick={() => onRollback(id)}>
          Undo this change
        </Button>
      )}
      {field === "soul" && !canRestore && <Hint>{restoreUnavailableReason || NOT_RESTORABLE}</Hint>}
    </li>
  );
}
