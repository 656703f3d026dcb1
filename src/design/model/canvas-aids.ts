import { createStoredSwitch } from "@/lib/storage/stored-switch";

/*
 * The user's settings for layout grids and guides, which apply to all designs. Hidden ones remain in the design, but
 * layers do not snap to them.
 */
export const layoutGridsShown = createStoredSwitch("orvane.design.grids.v1", true);
export const rulersShown = createStoredSwitch("orvane.design.rulers.v1", false);
