import { ChevronLeft, RefreshCw } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { Chip, IconButton, SelectField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { findEngine, isClaudeAccount } from "./engine-lists";
import { needsAttention } from "./engine-models";
import { engineName, engineStatusLabel } from "./model-labels";
import type { EngineRefresh } from "./use-engine-refresh";

interface EngineHeaderProps {
  readonly engine: EngineInstance;
  /** The engines of all Claude accounts. */
  readonly accounts: readonly EngineInstance[];
  readonly isLocal: boolean;
  readonly isForThread: boolean;
  readonly refresh: EngineRefresh;
  readonly onView: (engine: EngineInstance) => void;
  /** Returns from the local models to the hosted ones. */
  readonly onBack?: () => void;
}

/** The name, status and account of the engine whose models are listed. */
export function EngineHeader({ engine, accounts, isLocal, isForThread, refresh, onView, onBack }: EngineHeaderProps) {
  const name = engineName(engine);
  const needsAction = needsAttention(engine, isLocal);
  const { authenticated, account } = engine.snapshot;
  const identity = [account?.email, account?.organization].filter((part) => part?.trim()).join(" · ");
  const hint = isForThread ? "model.chooseThreadHint" : "model.chooseHint";
  return (
    <div className="grid flex-none grid-cols-1 gap-1 px-3 py-2">
      <div className="flex items-center gap-1">
        <h2 className="truncate font-semibold">{name}</h2>
        <IconButton
          icon={<RefreshCw className="size-3.5" />}
          label={translate(refresh.isRefreshing ? "model.refreshing" : "model.refresh", { name })}
          hint={translate("model.refreshTitle")}
          busy={refresh.isRefreshing}
          onClick={() => refresh.refresh(engine.instanceId)}
        />
        <span
          className={classNames(
            "ml-auto truncate rounded-full px-2 py-0.5 text-xs",
            needsAction ? "bg-warning-tint" : "bg-raised text-ink-secondary",
          )}
        >
          {isLocal && !needsAction ? translate("model.localModels") : engineStatusLabel(engine)}
        </span>
      </div>
      {isClaudeAccount(engine) && <ClaudeAccountSelect engine={engine} accounts={accounts} onView={onView} />}
      {authenticated && identity && <p className="truncate text-ink-secondary text-sm">{identity}</p>}
      <p className="text-ink-secondary text-sm">{translate(isLocal ? "model.localHint" : hint)}</p>
      {onBack && (
        <Chip icon={<ChevronLeft className="size-3.5" />} className="-ml-1.75 w-fit" onClick={onBack}>
          {translate("model.backTo", { name })}
        </Chip>
      )}
    </div>
  );
}

function ClaudeAccountSelect({ engine, accounts, onView }: Pick<EngineHeaderProps, "engine" | "accounts" | "onView">) {
  return (
    <div className="flex items-center gap-2 text-sm">
      <span className="text-ink-secondary">{translate("model.account")}:</span>
      <SelectField
        label={translate("model.account")}
        value={engine.instanceId}
        className="min-w-0 flex-1"
        onChange={({ target }) => onView(findEngine(accounts, target.value) ?? engine)}
      >
        {accounts.map(({ instanceId, displayName }) => (
          <option key={instanceId} value={instanceId}>
            {displayName}
          </option>
        ))}
      </SelectField>
    </div>
  );
}
