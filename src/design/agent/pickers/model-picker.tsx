import type { DesignEngineInfo, DesignEngineModel } from "@shared/design-agent/engines";
import { Check, ChevronDown } from "lucide-react";
import { type KeyboardEvent, useState } from "react";
import { focusItemForArrowKey } from "@/lib/overlays/menu-keys";
import { Popover, SearchField, usePopover } from "@/ui";
import { classNames } from "@/ui/class-names";
import { engineDisplayName, type ResolvedChoice } from "../chat/choice";
import { EngineLogo } from "./engine-logo";

interface DesignModelPickerProps {
  readonly engines: readonly DesignEngineInfo[];
  readonly choice: ResolvedChoice;
  readonly disabled?: boolean;
  readonly placement?: "up" | "down";
  readonly align?: "left" | "right";
  readonly onPick: (engineId: string, modelId: string) => void;
  readonly onOpen?: () => void;
}

/** A button with the current model, which opens a list of all models. */
export function DesignModelPicker({
  engines,
  choice: { engine, model },
  disabled,
  placement = "up",
  align = "right",
  onPick,
  onOpen,
}: DesignModelPickerProps) {
  const picker = usePopover("dialog");
  const { onClick: toggle, ...trigger } = picker.trigger;
  const maxHeight = placement === "up" ? "min(460px, 100dvh - 200px)" : "min(400px, 100dvh - 260px)";
  return (
    <>
      <button
        type="button"
        title={`${engineDisplayName(engine)} · ${model.label}`}
        disabled={disabled}
        className="inline-flex h-control min-w-0 items-center gap-1.5 rounded-md px-2 text-ink-secondary transition-colors enabled:hover:bg-raised enabled:hover:text-ink disabled:opacity-45 aria-expanded:bg-raised"
        {...trigger}
        onClick={() => {
          if (!picker.isOpen) onOpen?.();
          toggle();
        }}
      >
        <EngineLogo engine={engine.id} />
        <span className="max-w-55 truncate">{model.label}</span>
        <ChevronDown className={classNames("size-3 transition-transform", picker.isOpen && "rotate-180")} />
      </button>
      <Popover
        label="Choose a model"
        side={placement === "up" ? "top" : "bottom"}
        align={align === "right" ? "end" : "start"}
        width={340}
        className="p-0!"
        {...picker.popover}
      >
        <ModelList
          engines={engines}
          current={{ engine: engine.id, model: model.id }}
          maxHeight={maxHeight}
          onPick={(engineId, modelId) => {
            picker.close();
            onPick(engineId, modelId);
          }}
        />
      </Popover>
    </>
  );
}

interface ModelListProps extends Pick<DesignModelPickerProps, "engines" | "onPick"> {
  readonly current: { readonly engine: string; readonly model: string };
  readonly maxHeight: string;
}

function ModelList({ engines, current, maxHeight, onPick }: ModelListProps) {
  const [search, setSearch] = useState("");
  const query = search.trim().toLowerCase();
  const matches = matchingModels(engines, query);

  function handleKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.key === "Escape" && search && !event.nativeEvent.isComposing) {
      event.preventDefault(); // The first Escape clears the search, and the next one closes the list.
      setSearch("");
    }
    focusItemForArrowKey(event, 'input[type="search"], [role="radio"]');
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the handler only moves the focus among the controls inside
    <div className="flex flex-col" style={{ maxHeight }} onKeyDown={handleKeyDown}>
      <div className="flex-none border-b p-2">
        <SearchField
          label="Search models"
          placeholder="Search models"
          value={search}
          onChange={({ target }) => setSearch(target.value)}
        />
      </div>
      <div className="min-h-0 flex-1 overflow-y-auto p-1">
        {matches.length === 0 && <p className="p-2 text-ink-secondary">No model matches "{search.trim()}".</p>}
        {matches.map(({ engine, models }) => (
          <div key={engine.id} role="radiogroup" aria-label={engineDisplayName(engine)} className="pb-1">
            <p className="flex items-center gap-1.5 px-2 pt-2 pb-1 font-medium text-ink-secondary text-xs">
              <EngineLogo engine={engine.id} size={12} />
              {engineDisplayName(engine)}
            </p>
            {models.map((model) => (
              <ModelRow
                key={model.id}
                model={model}
                engineId={engine.id}
                isCurrent={engine.id === current.engine && model.id === current.model}
                onPick={() => onPick(engine.id, model.id)}
              />
            ))}
          </div>
        ))}
      </div>
    </div>
  );
}

interface ModelRowProps {
  readonly model: DesignEngineModel;
  readonly engineId: string;
  readonly isCurrent: boolean;
  readonly onPick: () => void;
}

function ModelRow({ model: { label, detail, isDefault }, engineId, isCurrent, onPick }: ModelRowProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a native radio would be picked by the arrow keys that browse the list
    <button
      type="button"
      role="radio"
      aria-checked={isCurrent}
      className="flex w-full items-center gap-2.5 rounded-sm px-2 py-1.5 text-start -outline-offset-2 transition-colors hover:bg-raised focus-visible:bg-raised"
      onClick={onPick}
    >
      <span className="grid size-7 flex-none place-items-center rounded-sm bg-raised text-ink-secondary">
        <EngineLogo engine={engineId} />
      </span>
      <span className="min-w-0 flex-1">
        <span className={classNames("block truncate", isCurrent && "font-medium")}>{label}</span>
        {detail && <span className="block truncate text-ink-secondary text-sm">{detail}</span>}
      </span>
      {isDefault && !isCurrent && <span className="rounded-xs border px-1 text-2xs text-ink-secondary">Default</span>}
      {isCurrent && <Check className="text-accent-text" />}
    </button>
  );
}

/** Filters the engines' models by a search text. If the name of an engine matches, all its models are kept. */
function matchingModels(engines: readonly DesignEngineInfo[], query: string) {
  return engines
    .map((engine) => ({
      engine,
      models: engineDisplayName(engine).toLowerCase().includes(query)
        ? engine.models
        : engine.models.filter(({ label, id }) => `${label}\n${id}`.toLowerCase().includes(query)),
    }))
    .filter(({ models }) => models.length > 0);
}
