import { ExternalLink } from "lucide-react";
import { type KeyboardEvent, Suspense, useEffect, useEffectEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { foldText } from "@/lib/text/fold-text";
import { Button, ErrorLine, SearchField, SegmentedControl, ToolPage } from "@/ui";
import { ModalLayer } from "@/ui/modal-layer";
import { ExploreTab, type RecipeCatalog } from "./explore-tab";
import { readTeamFile } from "./files/read-team-file";
import { parseTeamFile } from "./files/team-file";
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

  function closePreview() {
    loader.reset();
    clearImportError();
  }

  /** Escape closes the preview first. All other ways to close are handled by the layer. */
  function closePreviewOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape" || event.defaultPrevented || !preview || isImporting) return;
    event.preventDefault();
    closePreview();
  }

  const title = translate("sidebar.teamLibrary");
  const close = () => !isImporting && onClose();
  return (
    <ModalLayer
      role="dialog"
      aria-modal="true"
      aria-label={preview?.team.name ?? title}
      onClose={close}
      onKeyDown={closePreviewOnEscape}
      className="flex min-w-0 flex-1 bg-app pt-[env(safe-area-inset-top)] transition-opacity duration-fold starting:opacity-0"
    >
      {preview ? (
        <TeamPreview
          team={preview.team}
          error={loader.error || importError}
          isImporting={isImporting}
          onImport={importTeam}
          onBack={closePreview}
          onClose={close}
        />
      ) : (
        <ToolPage
          isInLayer
          title={title}
          description={translate("recipes.intro")}
          backLabel={translate("recipes.close")}
          onBack={close}
          actions={
            <Button
              icon={<ExternalLink />}
              title={translate("recipes.webHint")}
              onClick={() => openExternalLink(catalog.loaded.value?.repositoryUrl ?? RECIPES_SITE_URL)}
            >
              <span className="max-sm:sr-only">{translate("recipes.web")}</span>
            </Button>
          }
          toolbar={
            <>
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
                  className="w-80 max-w-full phone:w-auto phone:flex-1"
                  value={search}
                  onChange={({ target }) => setSearch(target.value)}
                />
              )}
            </>
          }
        >
          {tab === "explore" && (
            <ExploreTab
              catalog={catalog}
              search={foldText(search.trim())}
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
        </ToolPage>
      )}
    </ModalLayer>
  );
}
