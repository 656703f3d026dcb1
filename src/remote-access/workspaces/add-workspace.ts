import { savedWorkspacesBridge } from "../bridges";

const REFUSED = "This workspace could not be connected. Check its address and try again.";

/** Throws the shell's error if it rejects the link. */
export async function addWorkspace(link: string, name?: string): Promise<void> {
  const response = await savedWorkspacesBridge()?.addFromLink(link, name);
  if (response?.ok === false) throw new Error(response.error || REFUSED);
}
