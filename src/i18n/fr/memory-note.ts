import type { MessageTable } from "../en";

export const memoryNote = {} satisfies MessageTable;
