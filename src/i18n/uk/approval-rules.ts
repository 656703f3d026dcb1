import type { MessageTable } from "../en";

export const approvalRules = {} satisfies MessageTable;
