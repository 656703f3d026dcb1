import type { MessageTable } from "../en";

export const threadScope = {} satisfies MessageTable;
