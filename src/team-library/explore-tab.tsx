import { SearchX } from "lucide-react";
import { translate, translateCount } from "@/lib/language/translate";
import { mapLoaded } from "@/lib/loading/loaded";
import type { Loading } from "@/lib/loading/use-loading";
import { unitLabel } from "@/lib/schedules/describe";
import { foldText } from "@/lib/text/fold-text";
import { Button, CardGrid, CardItem, EmptyPage, LoadedView, LoadingCards } from "@/ui";
import { TeamBotStack } from "./team-faces";

interface CatalogTeam {
  readonly slug: string;
  readonly name: string;
  readonly summary: string;
  /** What the team achieves, in one line. */
  readonly outcome: string;
  readonly category: string;
  readonly setupMinutes?: number;
  readonly members: number;
  /** The names of the team's playbooks. */
  readonly skills: readonly string[];
  readonly requires: { readonly apps: readonly string[] };
}

export interface RecipeCatalog {
  /** The URL of the recipes on the web site. */
  readonly repositoryUrl: string;
  readonly teams: readonly CatalogTeam[];
}

export interface ExploreTabProps {
  readonly catalog: Loading<RecipeCatalog>;
  /** The search text as `foldText` returns it. */
  readonly search: string;
  readonly loadingSlug: string | undefined;
  readonly onLoad: (slug: string) => void;
}

/** The recipes of the web site. */
export function ExploreTab({ catalog, search, loadingSlug, onLoad }: ExploreTabProps) {
  return (
    <section>
      <h2 className="mb-3 font-medium">{translate(search ? "recipes.found" : "recipes.all")}</h2>
      <LoadedView
        of={{
          ...catalog,
          loaded: mapLoaded(catalog.loaded, ({ teams }) => teams.filter((team) => matchesSearch(team, search))),
        }}
        loading={<LoadingCards label={translate("recipes.loadingAll")} />}
        empty={<EmptyPage icon={<SearchX />} title={translate("recipes.none")} text={translate("recipes.noneHint")} />}
      >
        {(teams) => (
          <CardGrid aria-label={translate("sidebar.teamLibrary")}>
            {teams.map((team, index) => (
              <CardItem key={team.slug} className="px-4 py-3.5">
                <p className="flex items-center gap-2">
                  <span className="min-w-0 flex-1 truncate font-medium text-lg">{team.name}</span>
                  <TeamBotStack index={index} members={team.members} />
                </p>
                <p className="mt-1 flex-1 text-ink-secondary">{team.outcome || team.summary}</p>
                <p className="mt-2.5 text-ink-secondary text-sm">{teamFacts(team)}</p>
                <Button
                  className="mt-2.5 self-start"
                  aria-label={translate(loadingSlug === team.slug ? "recipes.loadingNamed" : "recipes.loadNamed", {
                    name: team.name,
                  })}
                  busy={loadingSlug === team.slug}
                  disabled={loadingSlug !== undefined && loadingSlug !== team.slug}
                  onClick={() => onLoad(team.slug)}
                >
                  {translate(loadingSlug === team.slug ? "recipes.loading" : "recipes.load")}
                </Button>
              </CardItem>
            ))}
          </CardGrid>
        )}
      </LoadedView>
    </section>
  );
}

function matchesSearch(team: CatalogTeam, search: string): boolean {
  const { name, summary, outcome, category, skills, requires } = team;
  return foldText([name, summary, outcome, category, ...skills, ...requires.apps].join(" ")).includes(search);
}

function teamFacts({ members, skills, requires, setupMinutes = 0 }: CatalogTeam): string {
  const facts = [
    translateCount("recipes.bots", members),
    skills.length > 0 && translateCount("recipes.playbooks", skills.length),
    requires.apps.join(", "),
    setupMinutes > 0 && `~${unitLabel(setupMinutes, "minute")}`,
  ];
  return facts.filter(Boolean).join(" · ");
}
