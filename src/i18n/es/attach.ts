import type { MessageTable } from "../en";

export const attach = {} satisfies MessageTable;
