import type { MessageTable } from "../en";

export const runFooter = {} satisfies MessageTable;
