import { parseRecipe, type Recipe } from "@shared/recipes/recipe";
import frontDesk from "./recipes/front-desk.md?raw";
import homeHelper from "./recipes/home-helper.md?raw";
import launchCrew from "./recipes/launch-crew.md?raw";
import newsletterDesk from "./recipes/newsletter-desk.md?raw";
import studioOffice from "./recipes/studio-office.md?raw";
import studyCircle from "./recipes/study-circle.md?raw";

export interface PublishedRecipe {
  readonly recipe: Recipe;
  /** The content of the recipe's `recipe.md`. */
  readonly markdown: string;
}

/** The recipes of the web site, in display order. The first ones are featured. */
export const RECIPES: readonly PublishedRecipe[] = [
  newsletterDesk,
  frontDesk,
  launchCrew,
  studioOffice,
  studyCircle,
  homeHelper,
].map((markdown) => ({ markdown, recipe: parseRecipe(markdown) }));

export function findRecipe(slug: string): PublishedRecipe | undefined {
  return RECIPES.find(({ recipe }) => recipe.id === slug);
}

const FEATURED_COUNT = 3;

/** Returns the catalogue in the format that the app expects. */
export function recipeCatalog(): object {
  const recipes = RECIPES.map(({ recipe }, index) => ({
    slug: recipe.id,
    name: recipe.name,
    summary: recipe.summary,
    tagline: recipe.tagline,
    category: recipe.category,
    setupMinutes: recipe.setupMinutes,
    featured: index < FEATURED_COUNT,
    bots: recipe.agents.length,
    playbooks: (recipe.playbooks ?? []).map(({ name }) => name),
    apps: (recipe.requirements?.apps ?? []).map(({ label }) => label),
  }));
  return { recipes };
}
