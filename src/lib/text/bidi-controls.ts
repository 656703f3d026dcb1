/** Re-exported for folders that may not import `shared`. */
export { withoutBidiControls } from "@shared/values/bidi-controls";
