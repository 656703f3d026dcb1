import type { MessageTable } from "../en";

export const approvalMode = {} satisfies MessageTable;
