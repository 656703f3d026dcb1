import type { MessageTable } from "../en";

export const attention = {} satisfies MessageTable;
