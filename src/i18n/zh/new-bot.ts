import type { MessageTable } from "../en";

export const newBot = {} satisfies MessageTable;
