import type { SettingsHistoryRow } from "@/lib/records/bot-profile";
import { shortDateOrTime } from "@/lib/time/recency";
import { Button, ErrorLine, LoadingLine, SettingsCard } from "@/ui";
import { Hint, RowList } from "../section-parts";
import { useSettingsHistory } from "./use-settings-history";

const NOT_RESTORABLE = "The exact previous instructions are unavailable, so this change cannot be undone.";

export function BotHistorySection({ botId }: { readonly botId: string }) {
  const { rows, error, rollingBack, onRollback, rollbackUi } = useSettingsHistory(botId);
  if (!rows && error) return <ErrorLine text="Couldn’t load history." />;
  return (
    <>
      {rollbackUi}
      <BotHistoryList rows={rows} refreshError={error !== ""} rollingBack={rollingBack} onRollback={onRollback} />
    </>
  );
}

interface BotHistoryListProps {
  /** Undefined during the first load. */
  readonly rows: readonly SettingsHistoryRow[] | undefined;
  readonly refreshError: boolean;
  readonly rollingBack: boolean;
  readonly onRollback: (id: string) => void;
}

function BotHistoryList({ rows, refreshError, rollingBack, onRollback }: BotHistoryListProps) {
  if (!rows) return <LoadingLine>Loading…</LoadingLine>;
  if (rows.length === 0) return <Hint>No changes recorded yet.</Hint>;
  return (
    <>
      {refreshError && <ErrorLine text="Couldn’t refresh history." />}
      <SettingsCard>
        <RowList>
          {rows
            .toSorted((one, other) => other.at - one.at)
            .map(({ id, at, actor, via, summary, field, canRestore, restoreUnavailableReason }) => (
              <li key={id} className="grid grid-cols-1 justify-items-start gap-2">
                <p className="wrap-anywhere text-sm">
                  <span className="text-ink-secondary">{`${shortDateOrTime(at)} · ${actor} via ${via} · `}</span>
                  {summary}
                </p>
                {field === "soul" && canRestore && (
                  <Button disabled={rollingBack} onClick={() => onRollback(id)}>
                    Undo this change
                  </Button>
                )}
                {field === "soul" && !canRestore && <Hint>{restoreUnavailableReason || NOT_RESTORABLE}</Hint>}
              </li>
            ))}
        </RowList>
      </SettingsCard>
    </>
  );
}
