/** Re-exported for folders that may not import `shared`. */
export { fnv1a32 } from "@shared/values/fnv1a32";
