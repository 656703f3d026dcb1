import type { MessageTable } from "../en";

export const nudges = {} satisfies MessageTable;
