import type { MessageTable } from "../en";

export const vm = {} satisfies MessageTable;
