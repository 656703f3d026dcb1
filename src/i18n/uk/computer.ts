import type { MessageTable } from "../en";

export const computer = {} satisfies MessageTable;
