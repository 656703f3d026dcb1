import { ignored } from "@shared/errors/ignored";
import { RECIPE_MAX_BYTES } from "@shared/recipes/recipe-markdown";
import { HttpError } from "../../router/responses";

const ACCEPT = "text/markdown, application/json;q=0.9, */*;q=0.5";
const DEVELOPMENT_ORIGINS = ["http://localhost:3000", "http://127.0.0.1:3000"];
const GITHUB_HOSTS = ["github.com", "www.github.com"];
const GITHUB_FILES_HOST = "raw.githubusercontent.com";
const TIMEOUT_MS = 30_000;

/** Downloads a recipe's text. Aborts as soon as it exceeds the maximum size of a recipe. */
export async function fetchRecipe(url: string): Promise<string> {
  const unreachable = () => new HttpError("Couldn't reach the recipe. Check your connection and try again.", 502);
  const signal = AbortSignal.timeout(TIMEOUT_MS);
  const response = await fetch(url, { headers: { accept: ACCEPT }, credentials: "omit", signal }).catch(() => {
    throw unreachable();
  });
  if (response.status === 404) throw new HttpError("That recipe doesn't exist (any more).", 404);
  if (!response.ok) throw new HttpError(`The recipe couldn't be loaded (HTTP ${response.status}).`, 502);

  const decoder = new TextDecoder();
  const reader = response.body?.getReader();
  let text = "";
  let bytes = 0;
  while (reader) {
    const { done, value } = await reader.read().catch(() => {
      throw unreachable();
    });
    if (done) break;
    bytes += value.length;
    if (bytes > RECIPE_MAX_BYTES) {
      void reader.cancel().catch(ignored("the recipe is refused anyway"));
      throw new HttpError("This recipe is too large.", 413);
    }
    text += decoder.decode(value, { stream: true });
  }
  return text + decoder.decode();
}

/**
 * Converts a link, which may lack its scheme, to the URL of the recipe's file. Returns null unless it leads to the web
 * site's recipes or to GitHub.
 */
export function normalizeRecipeUrl(link: string, webUrl: string): string | null {
  if (!URL.canParse(webUrl)) return null;
  const site = new URL(webUrl);
  const typed = link.trim();
  const scheme = typed.startsWith(`${site.host}/`) ? site.protocol : "https:";
  const address = typed.includes("://") ? typed : `${scheme}//${typed}`;
  if (!URL.canParse(address)) return null;
  const url = new URL(address);
  if (url.username || url.password) return null;
  if ([site.origin, ...DEVELOPMENT_ORIGINS].includes(url.origin)) {
    const slug = /^\/recipes\/([a-z0-9][a-z0-9-]*)(?:\/|\/recipe\.md)?$/.exec(url.pathname)?.[1];
    return slug ? `${url.origin}/recipes/${slug}/recipe.md` : null;
  }
  if (url.protocol !== "https:" || url.port || !/\.(?:md|json)$/i.test(url.pathname)) return null;
  if (url.hostname === GITHUB_FILES_HOST) return url.href;
  const [, owner, repository, kind, ...rest] = url.pathname.split("/");
  const isFile = GITHUB_HOSTS.includes(url.hostname) && (kind === "blob" || kind === "raw") && rest.length > 0;
  return isFile ? `https://${GITHUB_FILES_HOST}/${[owner, repository, ...rest].join("/")}` : null;
}
