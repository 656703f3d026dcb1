import { reasonOf } from "@shared/errors/reason";
import { tryParseJson } from "@shared/values/try-parse-json";
import { z } from "zod";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { HttpError, jsonResponse } from "../router/responses";
import { registerGet, registerPost } from "../router/router";

const RECIPES_BASE_URL = `${APP_CONFIG.webUrl}/recipes`;

const text = z.string().catch("");
const texts = z.array(z.string()).catch([]);
const catalogSchema = z.object({
  recipes: z.array(
    z.object({
      slug: z.string(),
      name: z.string(),
      summary: text,
      tagline: text,
      category: text,
      setupMinutes: z.number().optional().catch(undefined),
      featured: z.boolean().catch(false),
      bots: z.number().catch(1),
      playbooks: texts,
      apps: texts,
    }),
  ),
});

const loadRecipeImporter = () => import("../runtime/recipes/import-recipe");
const loadRecipeExporter = () => import("../runtime/recipes/export-team");
const loadRecipeFetcher = () => import("../runtime/recipes/fetch-recipe");
const loadRecipeFormat = () => import("@shared/recipes/recipe");

/** Routes for recipes: the web site's catalogue, import and sharing a team. Their code loads on first use. */
export function registerRecipeRoutes(): void {
  registerGet("/api/team-library/catalog", async () => {
    try {
      const { fetchRecipe } = await loadRecipeFetcher();
      const { recipes } = catalogSchema.parse(JSON.parse(await fetchRecipe(`${RECIPES_BASE_URL}/catalog.json`)));
      const teams = recipes.map(({ slug, tagline, bots, playbooks, apps, ...recipe }) => ({
        ...recipe,
        slug,
        outcome: tagline,
        manifest: `${RECIPES_BASE_URL}/${slug}/recipe.md`,
        readme: `${RECIPES_BASE_URL}/${slug}`,
        members: bots,
        skills: playbooks,
        requires: { apps },
      }));
      return jsonResponse({ repositoryUrl: RECIPES_BASE_URL, teams });
    } catch {
      throw new HttpError(
        "Couldn't load the recipes from the Orvane website. Check your connection and try again.",
        502,
      );
    }
  });

  registerGet("/api/team-library/teams/:slug", async ({ params: { slug } }) => {
    if (!/^[a-z0-9][a-z0-9-]*$/.test(slug)) throw new HttpError("No such recipe", 404);
    const { fetchRecipe } = await loadRecipeFetcher();
    return jsonResponse(await fetchRecipe(`${RECIPES_BASE_URL}/${slug}/recipe.md`));
  });

  registerPost("/api/team-library/github", async ({ body }) => {
    const { fetchRecipe, normalizeRecipeUrl } = await loadRecipeFetcher();
    const { url: link } = await body();
    const url = typeof link === "string" ? normalizeRecipeUrl(link, APP_CONFIG.webUrl) : null;
    if (!url) throw new HttpError("Paste an Orvane recipe link or a public GitHub .md file.");
    const recipe = await fetchRecipe(url);
    if (!/\.json$/i.test(new URL(url).pathname)) return jsonResponse(recipe);
    const value = tryParseJson(recipe);
    if (value === undefined) throw new HttpError("That file is not valid JSON.");
    return jsonResponse(value);
  });

  registerPost("/api/teams/export", async ({ body }) => {
    const { section: wanted, madeBy } = await body();
    const section = text.parse(wanted).trim();
    if (!section) throw new HttpError("Pick a team to share");
    const { exportTeam } = await loadRecipeExporter();
    return jsonResponse(await exportTeam(section, text.parse(madeBy)));
  });

  registerPost("/api/teams/import", async ({ url, body }) => {
    if ((url.searchParams.get("mode") ?? "add") !== "add") {
      throw new HttpError("Recipes are added alongside your existing bots.");
    }
    const [{ parseRecipe }, { importRecipe }] = await Promise.all([loadRecipeFormat(), loadRecipeImporter()]);
    const recipe = await body().then(parseRecipe).catch(throwBadRequest);
    return jsonResponse(await importRecipe(recipe), 201);
  });
}

function throwBadRequest(error: unknown): never {
  throw new HttpError(reasonOf(error));
}
