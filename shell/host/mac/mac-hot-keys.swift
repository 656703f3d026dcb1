// Global shortcuts for macOS. `desktop-helper.ts` describes the lines that it reads and writes.

import AppKit
import Carbon.HIToolbox

struct Request: Decodable {
  let id: UInt32
  let kind: String
  let key: UInt32?
  let modifiers: UInt32?
  let grab: UInt32?
}

let signature: OSType = 0x4F52_564E
var hotKeys: [UInt32: EventHotKeyRef] = [:]

func write(_ line: [String: Any]) {
  guard let data = try? JSONSerialization.data(withJSONObject: line) else { return }
  FileHandle.standardOutput.write(data + Data("\n".utf8))
}

func handle(_ request: Request) {
  switch request.kind {
  case "grabHotKey":
    var hotKey: EventHotKeyRef?
    let status = RegisterEventHotKey(
      request.key ?? 0, request.modifiers ?? 0, EventHotKeyID(signature: signature, id: request.id),
      GetEventDispatcherTarget(), 0, &hotKey)
    hotKeys[request.id] = hotKey
    write(["kind": "done", "id": Int(request.id), "isDone": status == noErr])
  case "releaseHotKey":
    if let hotKey = hotKeys.removeValue(forKey: request.grab ?? 0) { UnregisterEventHotKey(hotKey) }
    write(["kind": "done", "id": Int(request.id), "isDone": true])
  default:
    write(["kind": "done", "id": Int(request.id), "isDone": false])
  }
}

var pressed = EventTypeSpec(eventClass: OSType(kEventClassKeyboard), eventKind: UInt32(kEventHotKeyPressed))
InstallEventHandler(
  GetEventDispatcherTarget(),
  { _, event, _ in
    var id = EventHotKeyID()
    GetEventParameter(
      event, EventParamName(kEventParamDirectObject), EventParamType(typeEventHotKeyID), nil,
      MemoryLayout<EventHotKeyID>.size, nil, &id)
    write(["kind": "activated", "id": Int(id.id)])
    return noErr
  }, 1, &pressed, nil, nil)

Thread.detachNewThread {
  while let line = readLine() {
    guard let request = try? JSONDecoder().decode(Request.self, from: Data(line.utf8)) else { continue }
    DispatchQueue.main.async { handle(request) }
  }
  exit(0)
}

// The system delivers hot keys only to apps; this one has neither a Dock icon nor a menu bar.
let app = NSApplication.shared
app.setActivationPolicy(.accessory)
app.run()
