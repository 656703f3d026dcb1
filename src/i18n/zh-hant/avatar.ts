import type { MessageTable } from "../en";

export const avatar = {} satisfies MessageTable;
