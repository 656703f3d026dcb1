/** The folder on a thread's computer that attached files are copied to. */
export const UPLOADS_DIR = "/workspace/uploads";
