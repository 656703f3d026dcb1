import { ChevronDown } from "lucide-react";
import type { ComponentProps } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";
import { Button, EngineInstanceIcon, Tooltip } from "@/ui";
import { classNames } from "@/ui/class-names";
import { findEngine, hasSeveralProviders, isClaudeAccount } from "./engine-lists";
import { effortChipLabel, findModel, modelLabel, variantLabel } from "./model-labels";

interface ModelButtonProps extends ComponentProps<"button"> {
  readonly bot: Bot;
  readonly engines: readonly EngineInstance[];
  readonly hasThread: boolean;
  readonly variant: "header" | "sheet" | "field";
}

/** The model picker's trigger. In a narrow header it shrinks to the engine's icon. */
export function ModelButton({ bot, engines, hasThread, variant, ...buttonProps }: ModelButtonProps) {
  const { busy, modelSelection } = bot;
  const engine = findEngine(engines, modelSelection.instanceId);
  const { name, details, tooltip } = describeSelection(modelSelection, engine);
  const hint = busy ? translate(hasThread ? "model.threadBusy" : "model.busy") : tooltip;
  const showsAccount = engine && isClaudeAccount(engine) && engines.filter(isClaudeAccount).length > 1;
  const canShrink = variant === "header" && engine !== undefined;
  return (
    <Tooltip text={hint}>
      <Button
        data-tour="model"
        variant={variant === "header" ? "plain" : "raised"}
        size={variant === "field" ? "large" : "medium"}
        icon={engine && <EngineInstanceIcon instance={engine} />}
        disabled={busy}
        aria-description={hint}
        className={variant === "field" ? "w-full" : "max-w-56!"}
        // In the chat's header, a press must not take the focus from the message box, which gets it back when the
        // picker closes.
        onMouseDown={variant === "header" ? (event) => event.preventDefault() : undefined}
        {...buttonProps}
      >
        {showsAccount && <span className="max-w-24 flex-none truncate">{engine.displayName}</span>}
        <span className={classNames("min-w-0 flex-1 truncate text-start", canShrink && "@max-lg:sr-only")}>
          {showsAccount && "· "}
          {name}
          {details.length > 0 && <span className="font-normal text-ink-secondary"> · {details.join(" · ")}</span>}
        </span>
        <ChevronDown className={classNames("size-3", canShrink && "@max-lg:hidden")} />
      </Button>
    </Tooltip>
  );
}

function describeSelection({ model, variant, effort }: ModelSelection, engine: EngineInstance | undefined) {
  const option = findModel(engine, model);
  const name = modelLabel(engine, model) || translate("model.choose");
  const variantName = variant && variantLabel(variant, option?.variants);
  const effortName = effort && effortChipLabel(effort);
  const provider = engine && hasSeveralProviders(engine) ? option?.provider : undefined;
  const tooltip = engine
    ? [engine.displayName, name, option?.provider, variantName || (effortName && `${effortName} effort`)]
    : [name];
  return {
    name,
    details: [provider, variantName || effortName].filter(Boolean),
    tooltip: tooltip.filter(Boolean).join(" · "),
  };
}
