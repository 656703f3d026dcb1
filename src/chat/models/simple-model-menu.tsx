import { Check } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { ModelSelection } from "@/lib/records/model-selection";
import { SearchField } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ListAction, ListCaption, ListNote, MODEL_ROW } from "./list-parts";
import { currentModelOn, quickPicks, searchModels } from "./model-lists";
import type { ModelSearch } from "./model-search-field";

const MAX_ROWS = 50;

interface SimpleModelMenuProps {
  readonly engines: readonly EngineInstance[];
  readonly selection: ModelSelection;
  readonly search: ModelSearch;
  readonly onPick: (engine: EngineInstance, modelId: string) => void;
}

/** The model list of simple mode: all engines in one list, without ratings or prices. */
export function SimpleModelMenu({ engines, selection, search, onPick }: SimpleModelMenuProps) {
  const { query, isSearching, isExpanded } = search;
  const showsAll = isSearching || isExpanded;
  const sections = engines.flatMap((engine) => {
    const { options, default: defaultId } = engine.models;
    const currentId = currentModelOn(engine, selection);
    const models = showsAll ? searchModels(options, query) : quickPicks(options, defaultId, currentId);
    return models.length > 0 ? { engine, currentId, models } : [];
  });
  const emptyNote = isSearching ? translate("model.noMatch", { query: query.trim() }) : translate("model.noProviders");
  return (
    <>
      <SearchField
        autoFocus
        label={translate("model.search")}
        placeholder={translate("model.search")}
        value={query}
        className="mx-3 mt-3 mb-1 flex-none"
        onChange={({ target }) => search.setQuery(target.value)}
      />
      <div className="min-h-24 overflow-y-auto p-1">
        <fieldset aria-label={translate("model.choose")} className="min-w-0">
          {sections.map(({ engine, currentId, models }) => (
            <div key={engine.instanceId}>
              {engines.length > 1 && <ListCaption>{engine.displayName}</ListCaption>}
              {models.slice(0, MAX_ROWS).map(({ id, label, provider }) => (
                <button
                  key={id}
                  type="button"
                  aria-pressed={id === currentId}
                  data-model-item
                  className={MODEL_ROW}
                  onClick={() => onPick(engine, id)}
                >
                  <Check className={classNames("text-accent-text", id !== currentId && "invisible")} />
                  <span className="min-w-0 flex-1 truncate">{label}</span>
                  <span className="text-ink-secondary text-sm">{provider}</span>
                </button>
              ))}
              {!showsAll && engine.models.options.length > models.length && (
                <ListAction onClick={() => search.setExpanded(true)}>
                  {translate("model.showAll", { count: engine.models.options.length })}
                </ListAction>
              )}
              {models.length > MAX_ROWS && (
                <ListNote>{`Showing ${MAX_ROWS} of ${models.length}. Search to narrow the list.`}</ListNote>
              )}
            </div>
          ))}
          {sections.length === 0 && <ListNote>{emptyNote}</ListNote>}
        </fieldset>
      </div>
    </>
  );
}
