import { type KeyboardEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useSimpleMode } from "@/lib/layout/simple-mode";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { ChoiceChip, ChoiceGroup } from "./choice-chip";
import { EffortChips } from "./effort-chips";
import { EngineHeader } from "./engine-header";
import { type EngineLists, findEngine, isClaudeAccount } from "./engine-lists";
import { EngineModels, needsAttention } from "./engine-models";
import { EngineRail } from "./engine-rail";
import { ListNote } from "./list-parts";
import { findModel } from "./model-labels";
import { currentModelOn, hasOnlyLocalView } from "./model-lists";
import { useModelSearch } from "./model-search-field";
import { PickerPanel, type PickerPlacement, type PickerPopover } from "./picker-panel";
import { SimpleModelMenu } from "./simple-model-menu";
import { useEngineRefresh } from "./use-engine-refresh";

export interface ModelPopoverProps {
  readonly popover: PickerPopover;
  readonly placement: PickerPlacement;
  readonly bot: Bot;
  readonly threadId: string | undefined;
  readonly engines: EngineLists;
  /** Whether a pick for the thread also becomes the bot's default. */
  readonly appliesToBot: boolean;
  readonly onAppliesToBot: (appliesToBot: boolean) => void;
  /** The Claude account that was viewed last. */
  readonly claudeAccountId: string | undefined;
  readonly onClaudeAccount: (instanceId: string) => void;
  readonly onPick: (engine: EngineInstance, modelId: string) => void;
}

/** The open model picker. Its view, search and viewed engine are reset each time it mounts. */
export function ModelPopover(props: ModelPopoverProps) {
  const { popover, placement, bot, threadId, engines, appliesToBot, onPick } = props;
  const selection = bot.modelSelection;
  const isSimple = useSimpleMode();
  const search = useModelSearch();
  const refresh = useEngineRefresh();
  const current = findEngine(engines.all, selection.instanceId);
  const [viewedId, setViewedId] = useState(selection.instanceId);
  const [prefersLocal, setPrefersLocal] = useState(findModel(current, selection.model)?.custom === true);
  const engine = findEngine(engines.offered, viewedId) ?? engines.offered[0];
  const canGoBack = engine !== undefined && prefersLocal && !hasOnlyLocalView(engine);
  const isLocal = engine !== undefined && (prefersLocal || hasOnlyLocalView(engine));
  const accounts = engines.offered.filter(isClaudeAccount);
  const claudeTarget =
    findEngine(accounts, viewedId) ??
    findEngine(accounts, props.claudeAccountId) ??
    findEngine(accounts, selection.instanceId) ??
    accounts[0];

  function viewEngine(next: EngineInstance) {
    setViewedId(next.instanceId);
    setPrefersLocal(false);
    search.reset();
    if (isClaudeAccount(next)) props.onClaudeAccount(next.instanceId);
  }
  function goBack() {
    setPrefersLocal(false);
    search.setQuery("");
  }
  function handleEscape({ target }: KeyboardEvent): boolean {
    if (search.query) search.setQuery("");
    else if (canGoBack && !isSimple) goBack();
    else return !isSimple && target instanceof HTMLInputElement;
    return true;
  }

  const showsChips = placement !== "inline" && (isSimple || (engine && !needsAttention(engine, isLocal)));
  return (
    <PickerPanel
      id={popover.id}
      anchor={popover.anchor}
      placement={placement}
      onClose={popover.onClose}
      onEscape={handleEscape}
    >
      {!isSimple && engines.offered.length > 1 && (
        <EngineRail engines={engines.offered} viewed={engine} claudeTarget={claudeTarget} onView={viewEngine} />
      )}
      <div className="flex min-w-0 flex-1 flex-col overflow-y-auto">
        {threadId && <ScopeToggle appliesToBot={appliesToBot} onChange={props.onAppliesToBot} />}
        {isSimple && (
          <SimpleModelMenu engines={engines.offered} selection={selection} search={search} onPick={onPick} />
        )}
        {!isSimple && !engine && <ListNote>{translate("model.noProviders")}</ListNote>}
        {!isSimple && engine && (
          <>
            <EngineHeader
              engine={engine}
              accounts={accounts}
              isLocal={isLocal}
              isForThread={threadId !== undefined && !appliesToBot}
              refresh={refresh}
              onView={viewEngine}
              onBack={canGoBack ? goBack : undefined}
            />
            <EngineModels
              engine={engine}
              isLocal={isLocal}
              currentId={currentModelOn(engine, selection)}
              search={search}
              needsClaudeSignIn={engines.needsClaudeSignIn}
              onPick={(modelId) => onPick(engine, modelId)}
            />
          </>
        )}
        {showsChips && (
          <EffortChips
            bot={bot}
            threadId={threadId}
            updateBotDefault={threadId !== undefined && appliesToBot}
            className="flex-none border-t p-3"
            label={
              <p className="font-medium text-sm">
                {current?.capabilities.modelVariants ? "Reasoning" : translate("model.effort")}
              </p>
            }
          />
        )}
      </div>
    </PickerPanel>
  );
}

interface ScopeToggleProps {
  readonly appliesToBot: boolean;
  readonly onChange: (appliesToBot: boolean) => void;
}

function ScopeToggle({ appliesToBot, onChange }: ScopeToggleProps) {
  return (
    <div className="grid flex-none gap-1.5 border-b p-3">
      <ChoiceGroup label={translate("model.scope")}>
        <ChoiceChip pressed={!appliesToBot} onClick={() => onChange(false)}>
          {translate("model.scope.thread")}
        </ChoiceChip>
        <ChoiceChip pressed={appliesToBot} onClick={() => onChange(true)}>
          {translate("model.scope.bot")}
        </ChoiceChip>
      </ChoiceGroup>
      <p className="text-ink-secondary text-sm">
        {translate(appliesToBot ? "model.scope.botHint" : "model.scope.threadHint")}
      </p>
    </div>
  );
}
