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
