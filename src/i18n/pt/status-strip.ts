import type { MessageTable } from "../en";

export const statusStrip = {} satisfies MessageTable;
