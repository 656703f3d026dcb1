import type { MessageTable } from "../en";

export const kick = {} satisfies MessageTable;
