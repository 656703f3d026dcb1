import type { MessageTable } from "../en";

export const computerAsk = {} satisfies MessageTable;
