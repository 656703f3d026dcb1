// @vitest-environment happy-dom
import { expect, test } from "vitest";
import { readLastConversation, resumeQuery } from "./last-conversation";

test.each([
  { stored: { id: "a&b", threadId: "t 1" }, query: "&open=a%26b&thread=t%201" },
  { stored: { id: "a", threadId: " " }, query: "&open=a" },
  { stored: { id: "a", threadId: 7 }, query: "&open=a" },
  { stored: { id: " " }, query: "" },
  { stored: [], query: "" },
])("$stored resumes with $query", ({ stored, query }) => {
  localStorage.setItem("orvanebot.lastConversation.v1", JSON.stringify(stored));
  expect(resumeQuery(readLastConversation())).toBe(query);
});
