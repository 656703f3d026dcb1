import { createStoredSwitch } from "@/lib/storage/stored-switch";

/* The user's own settings, for all designs. Hidden grids and guides stay in the design, and nothing snaps to them. */
export const layoutGridsShown = createStoredSwitch("orvane.design.grids.v1", true);
export const rulersShown = createStoredSwitch("orvane.design.rulers.v1", false);
