import { expect, test } from "vitest";
import { languageLabel, snippetFileName } from "./code-languages";

test.each([
  ["PY", "Python", "snippet.py"],
  ["zsh", "Bash", "snippet.zsh"],
  ["c#", "C#", "snippet.cs"],
  ["Dockerfile", "Dockerfile", "dockerfile"],
  ["lisp", "Lisp", "snippet.lisp"],
  ["toString", "Tostring", "snippet.tostring"],
  ["objective.c", "Objective.c", "snippet.txt"],
  [" ", "Code", "snippet.txt"],
])("code in %j is labelled %s and saved as %s", (language, label, file) => {
  expect([languageLabel(language), snippetFileName(language)]).toEqual([label, file]);
});
