import type { MessageTable } from "../en";

export const question = {} satisfies MessageTable;
