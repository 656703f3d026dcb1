import { isBuilt } from "@/lib/layout/built-screens";
import type { AppAction } from "./actions";

/** Opens the new-bot dialog or, while that screen is not built, creates a blank bot. */
export const NEW_BOT: AppAction = isBuilt("new-bot") ? { type: "toggleNewBot", open: true } : { type: "newBot" };
