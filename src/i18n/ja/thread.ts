import type { MessageTable } from "../en";

export const thread = {} satisfies MessageTable;
