import { savedWorkspacesBridge } from "../bridges";

const REFUSED = "This workspace could not be connected. Check its address and try again.";

/** Saves a workspace. Throws the shell's reason if it refuses. */
export async function addWorkspace(link: string, name?: string): Promise<void> {
  const answer = await savedWorkspacesBridge()?.addFromLink(link, name);
  if (answer?.ok === false) throw new Error(answer.error || REFUSED);
}
