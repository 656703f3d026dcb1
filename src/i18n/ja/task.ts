import type { MessageTable } from "../en";

export const task = {} satisfies MessageTable;
