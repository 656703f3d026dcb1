import { ChevronLeft, ExternalLink, X } from "lucide-react";
import { type KeyboardEvent, Suspense, useEffect, useEffectEvent, useRef, useState } from "react";
import { translate, translateCount } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { Button, ErrorLine, IconButton, SearchField, SegmentedControl } from "@/ui";
import { ModalLayer } from "@/ui/modal-layer";
import { ExploreTab, type RecipeCatalog } from "./explore-tab";
import { readTeamFile } from "./files/read-team-file";
import { parseTeamFile, type TeamFileSummary } from "./files/team-file";
import { ImportTab, RECIPES_SITE_URL } from "./import-tab";
import type { LibraryRequest, LibraryView } from "./team-library";
import { TeamPreview } from "./team-preview";
import { type ImportedTeam, useImportTeam } from "./use-import-team";
import { useTeamLoader } from "./use-team-loader";

const ScoutTab = lazy(async () => ({ default: (await import("./scout/scout-tab")).ScoutTab }));

export interface TeamLibraryDialogProps {
  /** Each new request with a link loads it, also if it is the same link as before. */
  readonly request: LibraryRequest;
  readonly onClose: () => void;
  readonly onImported: (team: ImportedTeam) => void;
}

/** The scout has no tab: nothing in the app opens it. */
const TABS = [
  { value: "explore", label: "recipes.explore" },
  { value: "import", label: "recipes.import" },
] as const;

/** Adds ready-made teams of bots: from the web site's recipes, a link or a file. */
export function TeamLibraryDialog({ request, onClose, onImported }: TeamLibraryDialogProps) {
  const [tab, setTab] = useState<LibraryView>(request.view ?? "explore");
  const [search, setSearch] = useState("");
  const [link, setLink] = useState("");
  const catalog = useApiResource<RecipeCatalog>("/api/team-library/catalog");
  const loader = useTeamLoader();
  const { preview, loading } = loader;
  const { isImporting, importError, clearImportError, importTeam } = useImportTeam(loader, onImported);

  function loadLink(url = link.trim()) {
    if (!url) return;
    loader.load({ source: "github" }, async () =>
      parseTeamFile(await fetchLocalApi("/api/team-library/github", { method: "POST", json: { url } })),
    );
  }
  const loadInitialUrl = useEffectEvent((url: string) => {
    if (isImporting) return;
    setTab("import");
    setLink(url);
    loader.reset();
    clearImportError();
    loadLink(url);
  });
  useEffect(() => {
    if (request.initialUrl) loadInitialUrl(request.initialUrl);
  }, [request]);

  const heading = useRef<HTMLHeadingElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: opening or closing the preview removes the pressed button
  useEffect(() => {
    if (isFocusLost()) focusFirstOf([heading.current]);
  }, [preview]);

  /** Escape closes the preview first. All other ways to close are handled by the layer. */
  function closePreviewOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape" || event.defaultPrevented || !preview || isImporting) return;
    event.preventDefault();
    loader.reset();
  }

  const title = preview?.team.name ?? translate("sidebar.teamLibrary");
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={title}
      onClose={() => !isImporting && onClose()}
      onKeyDown={closePreviewOnEscape}
      backdropClassName="items-center justify-center backdrop-blur-[2px] sm:p-4"
      className="flex h-[min(calc(100dvh-2rem),780px)] w-full max-w-260 flex-col overflow-hidden bg-card shadow-lg transition-[opacity,translate] duration-fold max-sm:h-full sm:rounded-xl starting:translate-y-2 starting:opacity-0"
    >
      <header className="flex items-start gap-2 px-6 pt-5 pb-4">
        {preview && (
          <IconButton
            className="-ml-2"
            icon={<ChevronLeft />}
            label={translate("recipes.back")}
            disabled={isImporting}
            onClick={() => {
              loader.reset();
              clearImportError();
            }}
          />
        )}
        <div className="min-w-0 flex-1">
          <h2 ref={heading} tabIndex={-1} className="truncate font-semibold text-xl outline-none">
            {title}
          </h2>
          <p className="mt-0.5 text-ink-secondary">{subtitleOf(preview?.team)}</p>
        </div>
        {!preview && (
          <Button
            icon={<ExternalLink />}
            title={translate("recipes.webHint")}
            onClick={() => openExternalLink(catalog.loaded.value?.repositoryUrl ?? RECIPES_SITE_URL)}
          >
            <span className="max-sm:sr-only">{translate("recipes.web")}</span>
          </Button>
        )}
        <IconButton icon={<X />} label={translate("recipes.close")} disabled={isImporting} onClick={onClose} />
      </header>
      {preview ? (
        <TeamPreview
          team={preview.team}
          error={loader.error || importError}
          isImporting={isImporting}
          onImport={importTeam}
        />
      ) : (
        <>
          <div className="flex flex-wrap items-center gap-3 px-6 pb-4">
            <SegmentedControl
              role="tablist"
              label={translate("recipes.source")}
              options={TABS.map(({ value, label }) => ({ value, label: translate(label) }))}
              value={tab}
              onChange={(chosen) => {
                setTab(chosen);
                loader.reset();
              }}
            />
            {tab === "explore" && (
              <SearchField
                label={translate("recipes.search")}
                placeholder={translate("recipes.search")}
                className="min-w-48 flex-1"
                value={search}
                onChange={({ target }) => setSearch(target.value)}
              />
            )}
          </div>
          <div className="scroll-edges min-h-0 flex-1 overflow-y-auto px-6 pt-1 pb-6">
            {tab === "explore" && (
              <ExploreTab
                catalog={catalog}
                search={search.trim().toLowerCase()}
                loadingSlug={loading?.source === "library" ? loading.slug : undefined}
                onLoad={(slug) =>
                  loader.load({ source: "library", slug }, async () =>
                    parseTeamFile(await fetchLocalApi(`/api/team-library/teams/${encodeURIComponent(slug)}`)),
                  )
                }
              />
            )}
            {tab === "import" && (
              <ImportTab
                link={link}
                isLinkLoading={loading?.source === "github"}
                isFileLoading={loading?.source === "file"}
                onLinkChange={setLink}
                onLoadLink={loadLink}
                onFile={(file) => loader.load({ source: "file" }, () => readTeamFile(file))}
              />
            )}
            {tab === "scout" && (
              <Suspense>
                <ScoutTab onImported={onImported} />
              </Suspense>
            )}
            <ErrorLine text={loader.error} />
          </div>
        </>
      )}
    </ModalLayer>
  );
}

function subtitleOf(team: TeamFileSummary | undefined): string {
  if (!team) return translate("recipes.intro");
  const { length } = team.members;
  switch (team.kind) {
    case "backup":
      return [
        translateCount("recipes.bots", length),
        translateCount("recipes.conversations", team.conversations),
        translate("recipes.backup"),
      ].join(" · ");
    case "package":
      return `${translateCount("recipes.bots", length)} · ${translate("recipes.recipe")}`;
    case "team":
      return translate("recipes.ready", { count: length });
  }
}
