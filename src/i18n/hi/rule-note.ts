import type { MessageTable } from "../en";

export const ruleNote = {} satisfies MessageTable;
