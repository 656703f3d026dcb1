import { Suspense } from "react";
import { EngineSetupPanel, EngineUpdateNotice } from "@/engines";
import { engineNeedsSignIn, engineUnavailable } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance, ModelOption } from "@/lib/records/engine-instance";
import { CopyCommandRow, MenuSeparator, Skeleton } from "@/ui";
import { hasSeveralProviders, isClaudeAccount } from "./engine-lists";
import { ListAction, ListCaption, ListNote } from "./list-parts";
import {
  hostedModels,
  localModels,
  QUICK_PICK_COUNT,
  quickPicks,
  searchModels,
  splitLoadedModels,
} from "./model-lists";
import { ModelOptionRow } from "./model-option-row";
import { type ModelSearch, ModelSearchField } from "./model-search-field";

interface EngineModelsProps {
  readonly engine: EngineInstance;
  readonly isLocal: boolean;
  readonly currentId: string | undefined;
  readonly search: ModelSearch;
  readonly needsClaudeSignIn: boolean;
  readonly onPick: (modelId: string) => void;
}

/** Whether the engine must be set up or signed in to before its models can be used. Local models need no sign-in. */
export function needsAttention(engine: EngineInstance, isLocal: boolean): boolean {
  return engineUnavailable(engine) || (!isLocal && engineNeedsSignIn(engine));
}

/** One engine's hosted or local models, or the steps that are needed before it has any. */
export function EngineModels(props: EngineModelsProps) {
  const { engine, isLocal, search } = props;
  if (needsAttention(engine, isLocal)) return <SetupNotes engine={engine} isLocal={isLocal} />;
  const options = isLocal ? localModels(engine) : hostedModels(engine);
  const List = isLocal ? LocalList : HostedList;
  return (
    <>
      {options.length > QUICK_PICK_COUNT && <ModelSearchField search={search} isLocal={isLocal} />}
      <div className="min-h-24 overflow-y-auto p-1 pt-0">
        <List {...props} options={options} />
      </div>
    </>
  );
}

interface ListProps extends EngineModelsProps {
  readonly options: readonly ModelOption[];
}

function HostedList(props: ListProps) {
  const { engine, options, currentId, search, needsClaudeSignIn } = props;
  if (options.length === 0) return <ListNote>{translate("model.notLoaded")}</ListNote>;
  const { query, isSearching, isExpanded } = search;
  const showsAll = isSearching || isExpanded;
  const shown = showsAll ? searchModels(options, query) : quickPicks(options, engine.models.default, currentId);
  const count = shown.length;
  const searchCaption = count === 1 ? "model.resultsOne" : "model.results";
  const caption = showsAll
    ? translate(isSearching ? searchCaption : "model.allModels", { count })
    : translate("model.suggested");
  return (
    <>
      {engine.snapshot.update && (
        <Suspense>
          <EngineUpdateNotice update={engine.snapshot.update} instance={engine} className="m-2" />
        </Suspense>
      )}
      <ListCaption>{caption}</ListCaption>
      <ModelRows {...props} options={shown} label={caption} />
      {shown.length === 0 && <ListNote>{translate("model.noMatch", { query: query.trim() })}</ListNote>}
      {!isSearching && options.length > QUICK_PICK_COUNT && (
        <ListAction onClick={() => search.setExpanded(!isExpanded)}>
          {isExpanded ? translate("model.showSuggested") : translate("model.showAll", { count: options.length })}
        </ListAction>
      )}
      {needsClaudeSignIn && !isSearching && <ListNote>{translate("orvaneClaude.signInOnWeb")}</ListNote>}
    </>
  );
}

function LocalList(props: ListProps) {
  const { options, search } = props;
  if (options.length === 0) {
    return (
      <ListNote>
        <span className="block font-medium text-ink">{translate("model.noLocal")}</span>
        {translate("model.noLocalHint")}
      </ListNote>
    );
  }
  const matches = searchModels(options, search.query);
  if (matches.length === 0) return <ListNote>{translate("model.noMatch", { query: search.query.trim() })}</ListNote>;
  const { loaded, others } = splitLoadedModels(matches);
  return (
    <>
      {loaded.length > 0 && <ListCaption>{translate("model.loadedNow")}</ListCaption>}
      <ModelRows {...props} options={loaded} label={translate("model.loadedNow")} />
      {loaded.length > 0 && others.length > 0 && <MenuSeparator />}
      <ModelRows {...props} options={others} label={translate("model.localModels")} />
    </>
  );
}

function ModelRows({ engine, options, currentId, label, onPick }: ListProps & { readonly label: string }) {
  if (options.length === 0) return null;
  const showProvider = hasSeveralProviders(engine);
  return (
    <div role="menu" aria-label={label}>
      {options.map((option) => (
        <ModelOptionRow
          key={option.id}
          option={option}
          current={option.id === currentId}
          defaultId={engine.models.default}
          showProvider={showProvider}
          onPick={() => onPick(option.id)}
        />
      ))}
    </div>
  );
}

function SetupNotes({ engine, isLocal }: Pick<EngineModelsProps, "engine" | "isLocal">) {
  const count = isLocal ? 0 : hostedModels(engine).length;
  const afterSetup = count === 1 ? translate("model.afterSetupOne") : translate("model.afterSetupMany", { count });
  const needsAccount = isClaudeAccount(engine) && engineNeedsSignIn(engine) && !isLocal;
  return (
    <div className="grid grid-cols-1 gap-2 px-3 pb-3 text-ink-secondary text-sm">
      <Suspense fallback={<Skeleton className="h-28 rounded-lg" />}>
        <EngineSetupPanel instance={engine} intent={isLocal ? "inject" : "cloud"} className="text-base text-ink" />
      </Suspense>
      {needsAccount && <TerminalSignIn engine={engine} />}
      <p>{count > 0 ? afterSetup : translate("model.localSoon")}</p>
    </div>
  );
}

/**
 * The command that signs in a Claude account. It is left out if the setup panel above already shows the same command.
 * For an engine that signs in by code, the panel shows none.
 */
function TerminalSignIn({ engine: { install, claudeAccount, authentication } }: { readonly engine: EngineInstance }) {
  const panelCommand = authentication?.method === "paste-code" ? undefined : install?.signInCommand;
  const command = claudeAccount?.signInCommand ?? install?.signInCommand;
  if (!command) return null;
  return (
    <>
      {claudeAccount?.signInShell === "powershell" && <p>{translate("engines.account.powershell")}</p>}
      <p>{translate("engines.account.signInHint")}</p>
      {command !== panelCommand && (
        <CopyCommandRow command={command} copyLabel={translate("engineSetup.copyCommand")} />
      )}
    </>
  );
}
