import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { saveFile } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError } from "@/lib/notices/notices";

interface RecipeDocument {
  readonly package: { readonly id: string };
}

/** Downloads a team as a recipe file, or tells the user why that failed. */
export async function exportTeamFile(section: string): Promise<void> {
  try {
    const config = await fetchLocalApi<{ profile?: { name?: string } }>("/api/config").catch(
      ignored("the file then does not name who made it"),
    );
    const json = { section, madeBy: config?.profile?.name ?? "" };
    const recipe = await fetchLocalApi<RecipeDocument>("/api/teams/export", { method: "POST", json });
    const file = new Blob([JSON.stringify(recipe, null, 2)], { type: "application/json" });
    saveFile(file, `${recipe.package.id}.recipe.json`);
  } catch (error) {
    showError(translate("recipes.shareFailed", { reason: reasonOf(error) }));
  }
}
