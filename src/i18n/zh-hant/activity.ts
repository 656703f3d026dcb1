import type { MessageTable } from "../en";

export const activity = {} satisfies MessageTable;
