import type { MessageTable } from "../en";

export const needsYou = {} satisfies MessageTable;
