const DESIGN_ID = /^[a-z0-9][a-z0-9-]{0,63}$/;
const ID_SUFFIX_LENGTH = 6;
const MAX_ID_ATTEMPTS = 50;

/**
 * Matches the id of a layer inside an instance. It joins the ids of the enclosing instances, so it may be longer than
 * other ids.
 */
export const INSTANCE_LAYER_ID = /^[a-z0-9][a-z0-9-]{0,119}$/;
/** Matches a reference to a component: "<board id>/<node id>". */
export const COMPONENT_REF = /^[a-z0-9-]{1,80}\/[a-z0-9-]{1,80}$/;
export const VARIABLE_NAME = /^--[\w\u0080-\uffff-]{1,80}$/;
export const MODE_NAME = /^[a-z0-9\u0080-\uffff][a-z0-9\u0080-\uffff-]{0,31}$/;

/** Whether a value is a valid page, artboard or node id. */
export function isDesignId(value: unknown): value is string {
  return typeof value === "string" && DESIGN_ID.test(value);
}

/** Returns an id such as "frame-0k3x9a" that is not in `taken`. The caller adds it to the set. */
export function newDesignId(
  prefix: string,
  taken: ReadonlySet<string> = new Set(),
  random: () => number = Math.random,
): string {
  for (let attempt = 0; attempt < MAX_ID_ATTEMPTS; attempt++) {
    const suffix = Math.floor(random() * 36 ** ID_SUFFIX_LENGTH).toString(36);
    const id = `${prefix}-${suffix.padStart(ID_SUFFIX_LENGTH, "0")}`;
    if (isDesignId(id) && !taken.has(id)) return id;
  }
  throw new Error("Could not pick a free design id");
}
