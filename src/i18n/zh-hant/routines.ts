import type { MessageTable } from "../en";

export const routines = {} satisfies MessageTable;
