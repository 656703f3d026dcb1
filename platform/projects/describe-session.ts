import type { User } from "../accounts/users";
import type { Session } from "./session-records";
import type { SessionStatus } from "./session-starts";

/** Converts a session to its API representation. */
export function describeSession(session: Session, status: SessionStatus, owner: User): object {
  return {
    session_id: session.sessionId,
    project_id: session.projectId,
    name: session.title,
    custom_name: session.customName,
    status,
    created_at: session.createdAt,
    updated_at: session.updatedAt,
    origin: session.origin,
    agent_name: session.agentName,
    metadata: session.metadata,
    opencode_session_id: session.conversationId,
    is_owner: true,
    created_by: owner.userId,
    owner_name: owner.account.name,
    owner_email: owner.email,
  };
}
