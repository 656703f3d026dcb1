import { SearchX } from "lucide-react";
import { translate, translateCount } from "@/lib/language/translate";
import { mapLoaded } from "@/lib/loading/loaded";
import type { Loading } from "@/lib/loading/use-loading";
import { unitLabel } from "@/lib/schedules/describe";
import { Button, LoadedView } from "@/ui";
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
  /** The names of its playbooks. */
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
  readonly search: string;
  readonly loadingSlug: string | undefined;
  readonly onLoad: (slug: string) => void;
}

/** The recipes of the web site. */
export function ExploreTab({ catalog, search, loadingSlug, onLoad }: ExploreTabProps) {
  return (
    <section>
      <h3 className="mb-3 font-medium">{translate(search ? "recipes.found" : "recipes.all")}</h3>
      <LoadedView
        of={{
          ...catalog,
          loaded: mapLoaded(catalog.loaded, ({ teams }) => teams.filter((team) => matches(team, search))),
        }}
        loading={translate("recipes.loadingAll")}
        empty={
          <div className="flex flex-col items-center gap-1 py-12 text-center text-ink-secondary">
            <SearchX className="mb-1 size-5" />
            <p className="font-medium text-ink">{translate("recipes.none")}</p>
            <p>{translate("recipes.noneHint")}</p>
          </div>
        }
      >
        {(teams) => (
          <ul aria-label={translate("sidebar.teamLibrary")} className="grid grid-cols-1 gap-x-8 md:grid-cols-2">
            {teams.map((team, index) => (
              <li key={team.slug} className="flex items-center gap-3.5 border-t py-3.5 max-sm:flex-wrap">
                <span className="w-28 flex-none max-sm:w-full">
                  <TeamBotStack index={index} members={team.members} />
                </span>
                <div className="min-w-0 flex-1">
                  <p className="truncate font-medium">{team.name}</p>
                  <p className="line-clamp-2 text-ink-secondary">{team.outcome || team.summary}</p>
                  <p className="mt-0.5 truncate text-ink-secondary text-sm">{teamFacts(team)}</p>
                </div>
                <Button
                  aria-label={translate(loadingSlug === team.slug ? "recipes.loadingNamed" : "recipes.loadNamed", {
                    name: team.name,
                  })}
                  busy={loadingSlug === team.slug}
                  disabled={loadingSlug !== undefined && loadingSlug !== team.slug}
                  onClick={() => onLoad(team.slug)}
                >
                  {translate(loadingSlug === team.slug ? "recipes.loading" : "recipes.load")}
                </Button>
              </li>
            ))}
          </ul>
        )}
      </LoadedView>
    </section>
  );
}

function matches({ name, summary, category, skills, requires }: CatalogTeam, search: string): boolean {
  return [name, summary, category, ...skills, ...requires.apps].join(" ").toLowerCase().includes(search);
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
