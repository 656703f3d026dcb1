import type { MessageTable } from "../en";

export const companyBackup = {} satisfies MessageTable;
