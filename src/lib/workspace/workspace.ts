export const WORKSPACE_ROOT = "/workspace";

export const MAX_WORKSPACE_UPLOAD = 100 * 1024 * 1024;
export const UPLOAD_TOO_LARGE = "Files must be 100 MB or smaller";
