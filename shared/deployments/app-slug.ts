/** The identifier of a deployed app within its bot. It becomes part of a path on the platform. */
const APP_SLUG = /^[a-z0-9][a-z0-9_-]{0,127}$/;
const DERIVED_LENGTH_MAX = 60;

export function isAppSlug(slug: string): boolean {
  return APP_SLUG.test(slug);
}

/** Derives an app's slug from the name of its folder. */
export function appSlugFromPath(path: string): string {
  const name = path.split("/").findLast(Boolean) ?? path;
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, DERIVED_LENGTH_MAX);
  if (slug === "") return "site";
  return /^[a-z0-9]/.test(slug) ? slug : `app-${slug}`;
}

/**
 * Derives the slug for deploying a folder from its last name, such as "dist". If that slug belongs to another folder's
 * app, returns a different one, so that the deployment does not replace the other site.
 */
export function slugForFolder(path: string, apps: readonly { readonly slug: string; readonly name: string }[]): string {
  const first = appSlugFromPath(path);
  // By default, an app's name is the path of its folder. If somebody has renamed the app, its folder is unknown.
  const isOfOtherFolder = (name: string) =>
    appSlugFromPath(name) === first && ((name + path).includes("/") || lettersOf(name) !== lettersOf(path));
  const isTaken = (slug: string) =>
    apps.some((app) => app.slug === slug && app.name !== path && isOfOtherFolder(app.name));
  if (!isTaken(first)) return first;
  const longer = appSlugFromPath(path.replaceAll("/", "-"));
  let slug = longer;
  for (let number = 2; isTaken(slug); number += 1) slug = `${longer}-${number}`;
  return slug;
}

/**
 * A name's letters and digits, for comparing two names that have the same slug. Slugs drop all letters that are not
 * Latin, so that different Chinese names get the same one.
 */
function lettersOf(name: string): string {
  return name.toLowerCase().replace(/[^\p{L}\p{M}\p{N}]+/gu, "");
}
