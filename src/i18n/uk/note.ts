import type { MessageTable } from "../en";

export const note = {} satisfies MessageTable;
