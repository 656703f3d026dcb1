import type { MessageTable } from "../en";

export const toolDetail = {} satisfies MessageTable;
