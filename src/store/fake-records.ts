import type { Bot } from "@/lib/records/bot";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { Group } from "@/lib/records/group";
import type { ActivityMessage, TextMessage } from "@/lib/records/message";
import type { Task } from "@/lib/records/task";
import type { ToolCall } from "@/lib/records/tool-call";

export function fakeTask(threadId: string, fields: Partial<Task> = {}): Task {
  return { threadId, title: threadId, createdAt: 1, updatedAt: 1, busy: false, activity: "idle", ...fields };
}

export function fakeBot(id: string, fields: Partial<Bot> = {}): Bot {
  return {
    id,
    threadId: `${id}-t1`,
    tasks: [fakeTask(`${id}-t1`), fakeTask(`${id}-t2`)],
    projects: [],
    name: id,
    title: "",
    description: "",
    color: "green",
    mascotBody: "blob",
    mascotStyle: null,
    mascotExpression: null,
    mascotProp: null,
    avatarUrl: null,
    modelSelection: { instanceId: "orvane", model: "m1" },
    composio: true,
    browser: true,
    approvalMode: "ask",
    autoApprove: false,
    alwaysAllow: [],
    approvalRules: {},
    notifications: true,
    speakReplies: false,
    keepGoing: false,
    unread: false,
    busy: false,
    activity: "idle",
    createdAt: 1,
    messages: [],
    activeLeafId: null,
    hasMore: false,
    ...fields,
  };
}

export function fakeGroup(id: string, fields: Partial<Group> = {}): Group {
  const { threadId = `${id}-t1` } = fields;
  return {
    id,
    threadId,
    tasks: [{ threadId, title: "", createdAt: 1 }],
    name: id,
    memberIds: [],
    defaultResponder: { kind: "everyone" },
    bulletin: "",
    unread: false,
    createdAt: 1,
    busyBotId: null,
    working: false,
    setupCompletedAt: 1,
    setupSkippedAt: null,
    ...fields,
  };
}

/** Creates a signed-in engine that offers these models. The first one is its default model. */
export function fakeEngine(
  modelIds: readonly [string, ...string[]],
  fields: Partial<EngineInstance> = {},
): EngineInstance {
  return {
    instanceId: "orvane",
    driverKind: "orvane",
    displayName: "Orvane",
    access: "subscription",
    snapshot: { state: "available", authenticated: true, billing: "metered" },
    models: { default: modelIds[0], options: modelIds.map((id) => ({ id, label: id })) },
    capabilities: {},
    ...fields,
  };
}

export function fakeText(id: string, fields: Partial<TextMessage> = {}): TextMessage {
  return { id, role: "bot", kind: "text", text: id, at: 1, parentId: null, ...fields };
}

/** One activity message per call, with the ids "s0", "s1" and so on. */
export function fakeSteps(tools: readonly ToolCall[]): ActivityMessage[] {
  return tools.map((tool, index) => ({ id: `s${index}`, role: "bot", kind: "activity", tool, at: 1, parentId: null }));
}
