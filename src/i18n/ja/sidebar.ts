import type { MessageTable } from "../en";

export const sidebar = {} satisfies MessageTable;
