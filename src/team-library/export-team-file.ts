import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { saveFile } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { showError, showNotice } from "@/lib/notices/notices";

interface ExportedTeam {
  readonly package: { readonly id: string };
  readonly isShortened: boolean;
}

/** Downloads a team as a recipe file, or tells the user why that failed. */
export async function exportTeamFile(section: string): Promise<void> {
  try {
    const config = await fetchLocalApi<{ profile?: { name?: string } }>("/api/config").catch(
      ignored("the file then does not name who made it"),
    );
    const json = { section, madeBy: config?.profile?.name ?? "" };
    const { isShortened, ...recipe } = await fetchLocalApi<ExportedTeam>("/api/teams/export", { method: "POST", json });
    const file = new Blob([JSON.stringify(recipe, null, 2)], { type: "application/json" });
    saveFile(file, `${recipe.package.id}.recipe.json`);
    if (isShortened) showNotice({ text: translate("recipes.shareShortened") });
  } catch (error) {
    showError(translate("recipes.shareFailed", { reason: reasonOf(error) }));
  }
}
