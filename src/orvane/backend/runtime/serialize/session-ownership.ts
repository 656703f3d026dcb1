import type { Task } from "@/lib/records/task";
import type { CloudSession } from "../bots/platform-records";

/** Whose thread it is, when it is not simply the person's own. */
export function sessionOwnership(session: CloudSession): Pick<Task, "ownership" | "automatedBy" | "sharedBy"> {
  const { origin, metadata, created_by, owner_name, owner_email } = session;
  if (origin === "trigger" || origin === "schedule" || typeof metadata?.trigger_source === "string") {
    const slug = metadata?.trigger_slug;
    return { ownership: "automated", ...(typeof slug === "string" && slug && { automatedBy: slug }) };
  }
  if (session.is_owner !== false || !(created_by || owner_name || owner_email)) return {};
  const owner = owner_name || owner_email;
  return { ownership: "shared", ...(owner && { sharedBy: owner }) };
}
