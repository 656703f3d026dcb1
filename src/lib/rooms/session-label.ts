/** Re-exported for `src/ui`, which may not import `shared`. */
export { sessionDisplayName } from "@shared/rooms/session-label";
