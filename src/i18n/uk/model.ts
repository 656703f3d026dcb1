import type { MessageTable } from "../en";

export const model = {} satisfies MessageTable;
