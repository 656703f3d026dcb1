import type { Recipe } from "@shared/recipes/recipe";
import { escapeHtml } from "@shared/values/escape-html";
import { Hono } from "hono";
import { webPage } from "./page";
import type { PublishedRecipe } from "./recipe-catalog";

/** Loaded on first use, because parsing the recipes would slow down each start. */
const loadCatalog = () => import("./recipe-catalog");

/**
 * Routes for the recipes: an overview, a page for each recipe with an install link, and the files that the app
 * requests.
 */
export function recipePages(): Hono {
  const pages = new Hono().basePath("/recipes");
  pages.get("/", async (context) => context.html(listPage((await loadCatalog()).RECIPES)));
  pages.get("/catalog.json", async (context) => context.json((await loadCatalog()).recipeCatalog()));
  pages.get("/:slug", async (context) => {
    const found = (await loadCatalog()).findRecipe(context.req.param("slug"));
    return found ? context.html(recipePage(found.recipe, new URL(context.req.url).origin)) : context.notFound();
  });
  pages.get("/:slug/recipe.md", async (context) => {
    const found = (await loadCatalog()).findRecipe(context.req.param("slug"));
    if (!found) return context.notFound();
    return context.body(found.markdown, 200, { "content-type": "text/markdown; charset=utf-8" });
  });
  return pages;
}

function listPage(recipes: readonly PublishedRecipe[]): string {
  const articles = recipes.map(
    ({ recipe: { id, name, tagline = "", agents } }) => `<article>
      <header><strong><a href="/recipes/${id}">${escapeHtml(name)}</a></strong><span class="quiet">${botCount(agents)}</span></header>
      <p>${escapeHtml(tagline)}</p></article>`,
  );
  return webPage(
    "Recipes",
    `<h1>Recipes</h1><p class="quiet">Ready-made teams of bots. Add one, and it is yours to change.</p>${articles.join("")}`,
  );
}

function recipePage({ id, name, summary = "", agents, requirements }: Recipe, origin: string): string {
  const url = `${origin}/recipes/${id}/recipe.md`;
  const apps = requirements?.apps ?? [];
  return webPage(
    name,
    `<p><a href="/recipes">Recipes</a></p><h1>${escapeHtml(name)}</h1><p>${escapeHtml(summary)}</p>
    <p><a href="orvanebot://install?url=${encodeURIComponent(url)}">Open in Orvane</a></p>
    <p class="quiet">The app shows a preview before it adds anything. In a browser tab, paste this link into Recipes →
    Import: <code>${escapeHtml(url)}</code></p>
    ${agents
      .map(
        (bot) => `<article><header><strong>${escapeHtml(bot.name)}</strong>
        <span class="quiet">${escapeHtml(bot.title ?? "")}</span></header><p>${escapeHtml(bot.description ?? "")}</p></article>`,
      )
      .join("")}
    ${apps.length > 0 ? `<p class="quiet">Works with ${escapeHtml(apps.map(({ label }) => label).join(", "))}.</p>` : ""}`,
  );
}

function botCount({ length }: Recipe["agents"]): string {
  return length === 1 ? "1 bot" : `${length} bots`;
}
