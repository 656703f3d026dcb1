import { parseRecipe } from "@shared/recipes/recipe";
import { expect, test } from "vitest";
import { recipePages } from "./recipe-pages";

test("every recipe of the catalogue has a page with an install link, and a valid file", async () => {
  const site = recipePages();
  const { recipes } = await (await site.request("/recipes/catalog.json")).json();
  expect(recipes.length).toBeGreaterThanOrEqual(6);
  for (const { slug, bots } of recipes) {
    const page = await (await site.request(`/recipes/${slug}`)).text();
    const link = new URL(/href="(orvanebot:[^"]+)"/.exec(page)?.[1] ?? "");
    const file = await site.request(new URL(link.searchParams.get("url") ?? "").pathname);
    expect(parseRecipe(await file.text())).toMatchObject({ id: slug, agents: { length: bots } });
  }
  expect((await site.request("/recipes/nothing/recipe.md")).status).toBe(404);
});
