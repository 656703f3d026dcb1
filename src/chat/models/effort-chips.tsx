import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";
import { useAppStore, useDispatch } from "@/store";
import { classNames } from "@/ui/class-names";
import { ChoiceChip, ChoiceGroup } from "./choice-chip";
import { findEngine } from "./engine-lists";
import { effortChipLabel, findModel, variantLabel } from "./model-labels";

export interface EffortChipsProps {
  readonly bot: Pick<Bot, "id" | "threadId" | "busy" | "modelSelection">;
  /** The thread to change. If omitted, a choice sets the bot's default. */
  readonly threadId?: string;
  readonly updateBotDefault?: boolean;
  /** Rendered above the chips. */
  readonly label?: ReactNode;
  readonly className?: string;
}

/**
 * Sets the reasoning effort or, on an engine with model variants, the variant. Renders nothing if the engine has
 * neither.
 */
export function EffortChips(props: EffortChipsProps) {
  const { bot, threadId, updateBotDefault, label, className } = props;
  const dispatch = useDispatch();
  const engine = useAppStore(({ instances }) => findEngine(instances, bot.modelSelection.instanceId));
  const applySelection = (selection: ModelSelection) =>
    dispatch({ type: "setModel", botId: bot.id, threadId, selection, ...(updateBotDefault && { updateBotDefault }) });
  if (engine?.capabilities.modelVariants)
    return <ModelVariantPicker {...props} engine={engine} onSelect={applySelection} />;
  const levels = engine?.capabilities.effortLevels ?? [];
  if (levels.length === 0) return null;
  const { effort, ...withoutEffort } = bot.modelSelection;
  return (
    <div className={classNames("grid gap-1.5", className)}>
      {label}
      <ChoiceGroup label={translate("composer.effort.title")}>
        <ChoiceChip
          pressed={!effort}
          title={translate("model.effort.default")}
          onClick={() => applySelection(withoutEffort)}
        >
          {translate("model.default")}
        </ChoiceChip>
        {levels.map((level) => (
          <ChoiceChip
            key={level}
            pressed={level === effort}
            onClick={() => applySelection({ ...withoutEffort, effort: level })}
          >
            {effortChipLabel(level)}
          </ChoiceChip>
        ))}
      </ChoiceGroup>
    </div>
  );
}

interface ModelVariantPickerProps extends EffortChipsProps {
  readonly engine: EngineInstance;
  readonly onSelect: (selection: ModelSelection) => void;
}

function ModelVariantPicker({ bot, threadId, engine, label, className, onSelect }: ModelVariantPickerProps) {
  const { instanceId, model, variant } = bot.modelSelection;
  const reported = useAppStore(({ modelVariantSessions }) => {
    const session = modelVariantSessions[threadId ?? bot.threadId];
    return session?.instanceId === instanceId && session.model === model ? session.variants : undefined;
  });
  const offered = reported?.options ?? findModel(engine, model)?.variants ?? [];
  if (offered.length === 0 && !variant) return null;
  return (
    <div className={classNames("grid justify-items-start gap-1.5", className)}>
      {label}
      {!offered.some(({ id }) => id === variant) && (
        <p className="text-ink-secondary text-sm">
          {missingVariantNote(variant, reported !== undefined)}
          {reported?.currentValue && ` Session: ${variantLabel(reported.currentValue, offered)}.`}
        </p>
      )}
      {variant && (
        <button
          type="button"
          disabled={bot.busy}
          title="Send no variant selection; OpenCode keeps its session or configured setting"
          className="h-chip rounded-xs text-accent-text text-sm enabled:hover:underline disabled:opacity-45"
          onClick={() => onSelect({ instanceId, model })}
        >
          Clear variant selection
        </button>
      )}
      {offered.length > 0 && (
        <ChoiceGroup label="Reasoning variant">
          {offered.map(({ id }) => (
            <ChoiceChip
              key={id}
              pressed={id === variant}
              disabled={bot.busy}
              title={`Use ${variantLabel(id, offered)} for this model`}
              onClick={() => onSelect({ instanceId, model, variant: id })}
            >
              {variantLabel(id, offered)}
            </ChoiceChip>
          ))}
        </ChoiceGroup>
      )}
    </div>
  );
}

function missingVariantNote(variant: string | undefined, isReported: boolean): string {
  if (!variant) return "No variant selected.";
  return isReported
    ? `Saved variant “${variant}” is unavailable. Choose an available variant.`
    : `Saved variant “${variant}” has not been checked in this session.`;
}
