import { type ReactNode, Suspense, useMemo, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";
import { taskView } from "@/lib/threads/task-view";
import { useAppStore, useStore } from "@/store";
import { ModalShell, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { engineLists } from "./engine-lists";
import { ModelButton } from "./model-button";
import { modelLabel } from "./model-labels";
import { needsSwitchConfirmation, selectionForPick } from "./pick-model";
import { useBotModels } from "./use-bot-models";

const ModelPopover = lazy(() => import("./model-popover").then(({ ModelPopover }) => ({ default: ModelPopover })));

export interface ModelPickerProps {
  /** The bot. If `threadId` is set, with that thread's fields applied (see `taskView`). */
  readonly bot: Bot;
  /** The thread to change. If omitted, a pick sets the bot's default. */
  readonly threadId?: string;
  /** Full width, with `label` above the button and the list below it in the page flow. */
  readonly contained?: boolean;
  /** Opens the list above the button, for use in a bottom sheet. */
  readonly inSheet?: boolean;
  readonly label?: ReactNode;
  readonly className?: string;
}

interface ModelChange {
  readonly botId: string;
  readonly threadId: string;
  readonly selection: ModelSelection;
  readonly updateBotDefault: boolean;
}

/** Chooses the engine and model of a thread, or a bot's default. */
export function ModelPicker(props: ModelPickerProps) {
  const { threadId, contained = false, inSheet = false, label, className } = props;
  const store = useStore();
  /**
   * The bot, if its thread is still being created. A model picked now is for that thread, not the bot's new default.
   */
  const awaiting = useAppStore(({ bots }) =>
    threadId === "" ? bots.find(({ id, beforeNewThread }) => id === props.bot.id && beforeNewThread) : undefined,
  );
  const hasThread = Boolean(threadId || awaiting);
  const bot = { ...props.bot, modelSelection: awaiting?.newThreadSettings?.modelSelection ?? props.bot.modelSelection };
  const instances = useAppStore((state) => state.instances);
  const { data, reload } = useBotModels(bot.id, threadId);
  const engines = useMemo(() => engineLists(instances, data), [instances, data]);
  const { isOpen, close, trigger, popover } = usePopover("dialog");
  if (isOpen && bot.busy) close();
  const [appliesToBot, setAppliesToBot] = useState(false);
  const [claudeAccountId, setClaudeAccountId] = useState<string>();
  const [pendingSwitch, setPendingSwitch] = useState<{ readonly change: ModelChange; readonly name: string }>();
  const target = { botId: bot.id, threadId: threadId || bot.threadId };

  function pickModel(engine: EngineInstance, model: string) {
    const updateBotDefault = !hasThread || appliesToBot;
    const change = { ...target, updateBotDefault, selection: selectionForPick(bot.modelSelection, engine, model) };
    const stored = store.state().bots.find(({ id }) => id === bot.id) ?? bot;
    const affected = updateBotDefault ? [taskView(stored, target.threadId), stored] : [bot];
    close();
    if (affected.some((record) => needsSwitchConfirmation(record, engine, instances))) {
      setPendingSwitch({ change, name: modelLabel(engine, model) });
    } else {
      setModel(change);
    }
  }

  function setModel({ selection: modelSelection, ...change }: ModelChange, resetApprovalToAsk?: boolean) {
    if (awaiting) store.dispatch({ type: "updateTask", ...target, patch: { modelSelection, resetApprovalToAsk } });
    else store.dispatch({ type: "setModel", ...change, selection: modelSelection, resetApprovalToAsk });
  }

  function confirmSwitch(change: ModelChange) {
    setPendingSwitch(undefined);
    if (bot.busy || change.botId !== target.botId || change.threadId !== target.threadId) return;
    setModel(change, true);
  }

  return (
    <div className={classNames(contained ? "grid w-full grid-cols-1 gap-1.5" : "flex min-w-0", className)}>
      {contained && label}
      <ModelButton
        bot={bot}
        engines={engines.all}
        hasThread={hasThread}
        variant={contained ? "field" : inSheet ? "sheet" : "header"}
        {...trigger}
        onClick={() => {
          if (!isOpen) reload();
          trigger.onClick();
        }}
      />
      {isOpen && (
        <Suspense>
          <ModelPopover
            popover={popover}
            placement={contained ? "inline" : inSheet ? "above" : "below"}
            bot={bot}
            threadId={hasThread ? threadId : undefined}
            engines={engines}
            appliesToBot={appliesToBot}
            onAppliesToBot={setAppliesToBot}
            claudeAccountId={claudeAccountId}
            onClaudeAccount={setClaudeAccountId}
            onPick={pickModel}
          />
        </Suspense>
      )}
      {pendingSwitch && (
        <ModalShell
          open
          tone="neutral"
          title={translate("model.providerSwitch.title")}
          body={translate(
            pendingSwitch.change.updateBotDefault ? "model.providerSwitch.botBody" : "model.providerSwitch.threadBody",
            { model: pendingSwitch.name },
          )}
          confirmLabel={translate("model.providerSwitch.confirm")}
          returnFocusRef={trigger.ref}
          onCancel={() => setPendingSwitch(undefined)}
          onConfirm={() => confirmSwitch(pendingSwitch.change)}
        />
      )}
    </div>
  );
}
