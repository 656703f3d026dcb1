import type { MessageTable } from "../en";

export const keys = {} satisfies MessageTable;
