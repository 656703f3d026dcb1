/** The identifier of a deployed app within its bot. It becomes part of a path on the platform. */
const APP_SLUG = /^[a-z0-9][a-z0-9_-]{0,127}$/;
const DERIVED_LENGTH_MAX = 60;

export function isAppSlug(slug: string): boolean {
  return APP_SLUG.test(slug);
}

/** Derives an app's slug from the name of its folder. */
function appSlugFromPath(path: string): string {
  const name = path.split("/").findLast(Boolean) ?? path;
  const slug = name
    .toLowerCase()
    .replace(/[^a-z0-9_-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, DERIVED_LENGTH_MAX);
  if (slug === "") return "site";
  return /^[a-z0-9]/.test(slug) ? slug : `app-${slug}`;
}

interface PublishedApp {
  readonly slug: string;
  readonly name: string;
  /** The absolute path of the folder that the app was deployed from; undefined if the platform does not know it. */
  readonly folder: string | undefined;
}

/**
 * Returns the slug for deploying a folder: the one of its app, if it has been deployed before. Otherwise, derives one
 * from the last part of `name`, such as "dist", that no other folder's app has.
 */
export function slugForFolder(
  { folder, name }: { readonly folder: string; readonly name: string },
  apps: readonly PublishedApp[],
): string {
  const known = apps.find((app) => app.folder === folder);
  if (known) return known.slug;
  const first = appSlugFromPath(name);
  // Compares an app whose folder is unknown by its name, from which its slug was derived. If the user has renamed the
  // app, its name says nothing about the folder, and the deployment updates that app.
  const hasOtherName = (app: PublishedApp) =>
    app.name !== name &&
    appSlugFromPath(app.name) === first &&
    ((app.name + name).includes("/") || lettersOf(app.name) !== lettersOf(name));
  const isTaken = (slug: string) =>
    apps.some((app) => app.slug === slug && (app.folder !== undefined || hasOtherName(app)));
  if (!isTaken(first)) return first;
  const longer = appSlugFromPath(name.replaceAll("/", "-"));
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
