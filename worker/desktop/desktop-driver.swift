// The desktop driver for macOS. `driver.ts` starts it and describes its requests and results.
//
// Input: one request per line, a JSON object with `id` and `kind`. Output: {"id":…,"result":…} or {"id":…,"error":…}.
// When the input ends, it lets go of all keys and buttons and exits. Positions are points from the top-left corner of the
// primary display, which is how the system counts those of windows, controls and the pointer.

import AppKit
import ApplicationServices
import Vision

struct Failure: LocalizedError {
  let errorDescription: String?
  init(_ message: String) { errorDescription = message }
}

struct Place: Decodable {
  let x: Double
  let y: Double
  var point: CGPoint { CGPoint(x: x, y: y) }
}

struct Request: Decodable {
  let id: Int
  let kind: String
  let x: Double?
  let y: Double?
  let w: Double?
  let h: Double?
  let maxWidth: Double?
  let maxHeight: Double?
  let window: Int?
  let control: Int?
  let text: String?
  let points: [Place]?
  let button: String?
  let clicks: Int?
  let dx: Double?
  let dy: Double?
  let keys: [String]?
  let target: String?
  let args: String?
  let asks: Bool?

  var area: CGRect { CGRect(x: x ?? 0, y: y ?? 0, width: w ?? 0, height: h ?? 0) }
}

let done: [String: Any] = [:]

func describe(_ area: CGRect) -> [String: Any] {
  ["x": area.minX, "y": area.minY, "w": area.width, "h": area.height]
}

// MARK: - Pictures

func displays() -> [[String: Any]] {
  var count: UInt32 = 0
  var ids = [CGDirectDisplayID](repeating: 0, count: 16)
  CGGetActiveDisplayList(16, &ids, &count)
  let main = CGMainDisplayID()
  let ordered = ids.prefix(Int(count)).sorted { first, _ in first == main }
  return ordered.map { describe(CGDisplayBounds($0)) }
}

func picture(of area: CGRect) throws -> CGImage {
  guard let image = CGWindowListCreateImage(area, .optionOnScreenOnly, kCGNullWindowID, .bestResolution) else {
    throw Failure("macOS gave no picture; Screen Recording may not be granted")
  }
  return image
}

func capture(_ area: CGRect, maxWidth: Double, maxHeight: Double) throws -> [String: Any] {
  let image = try picture(of: area)
  let scale = min(1, maxWidth / Double(image.width), maxHeight / Double(image.height))
  let width = max(1, Int((Double(image.width) * scale).rounded()))
  let height = max(1, Int((Double(image.height) * scale).rounded()))
  let space = CGColorSpaceCreateDeviceRGB()
  let layout = CGImageAlphaInfo.noneSkipLast.rawValue
  guard
    let context = CGContext(
      data: nil, width: width, height: height, bitsPerComponent: 8, bytesPerRow: 0, space: space, bitmapInfo: layout)
  else { throw Failure("The picture is too large") }
  context.interpolationQuality = .high
  context.draw(image, in: CGRect(x: 0, y: 0, width: width, height: height))
  guard let small = context.makeImage(),
    let data = NSBitmapImageRep(cgImage: small).representation(using: .jpeg, properties: [.compressionFactor: 0.85])
  else { throw Failure("The picture could not be saved") }
  return ["image": data.base64EncodedString(), "width": width, "height": height]
}

func readText(_ area: CGRect) throws -> [[String: Any]] {
  let request = VNRecognizeTextRequest()
  request.recognitionLevel = .accurate
  request.usesLanguageCorrection = false
  try VNImageRequestHandler(cgImage: try picture(of: area)).perform([request])
  return (request.results ?? []).compactMap { line in
    guard let text = line.topCandidates(1).first?.string else { return nil }
    // The recogniser counts in parts of the picture, from its bottom-left corner.
    let box = line.boundingBox
    let place = CGRect(
      x: area.minX + box.minX * area.width, y: area.minY + (1 - box.maxY) * area.height,
      width: box.width * area.width, height: box.height * area.height)
    return describe(place).merging(["text": text]) { old, _ in old }
  }
}

// MARK: - Windows

func windowRecords() -> [[String: Any]] {
  let options: CGWindowListOption = [.optionOnScreenOnly, .excludeDesktopElements]
  let records = CGWindowListCopyWindowInfo(options, kCGNullWindowID) as? [[String: Any]] ?? []
  return records.filter { $0[kCGWindowLayer as String] as? Int == 0 }
}

func windows() -> [[String: Any]] {
  let front = NSWorkspace.shared.frontmostApplication?.processIdentifier
  var hasFocused = false
  return windowRecords().compactMap { record in
    guard let id = record[kCGWindowNumber as String] as? Int,
      let bounds = record[kCGWindowBounds as String] as? NSDictionary,
      let area = CGRect(dictionaryRepresentation: bounds as CFDictionary)
    else { return nil }
    let isFocused = !hasFocused && record[kCGWindowOwnerPID as String] as? pid_t == front
    hasFocused = hasFocused || isFocused
    let app = record[kCGWindowOwnerName as String] as? String ?? ""
    let title = record[kCGWindowName as String] as? String ?? ""
    let process = record[kCGWindowOwnerPID as String] as? Int ?? 0
    let values: [String: Any] = ["id": id, "title": title, "app": app, "process": process, "isFocused": isFocused]
    return describe(area).merging(values) { old, _ in old }
  }
}

/// Finds the accessible window with the place and title of a listed one.
func accessibleWindow(_ id: Int) throws -> (element: AXUIElement, app: NSRunningApplication) {
  guard let record = windowRecords().first(where: { $0[kCGWindowNumber as String] as? Int == id }),
    let pid = record[kCGWindowOwnerPID as String] as? pid_t, let app = NSRunningApplication(processIdentifier: pid)
  else { throw Failure("That window has been closed") }
  let root = AXUIElementCreateApplication(pid)
  let all = attribute(root, kAXWindowsAttribute) as? [AXUIElement] ?? []
  let bounds = (record[kCGWindowBounds as String] as? NSDictionary).flatMap {
    CGRect(dictionaryRepresentation: $0 as CFDictionary)
  }
  return (all.first { frame(of: $0) == bounds } ?? all.first ?? root, app)
}

func focusWindow(_ id: Int) throws -> [String: Any] {
  let (element, app) = try accessibleWindow(id)
  AXUIElementPerformAction(element, kAXRaiseAction as CFString)
  app.activate(options: [.activateIgnoringOtherApps])
  return done
}

// MARK: - Controls

/// The controls of the window that was listed last.
var known: [AXUIElement] = []
let maxControls = 400
let containers: Set<String> = ["AXGroup", "AXScrollArea", "AXSplitGroup", "AXUnknown", "AXLayoutArea", "AXWindow"]

func attribute(_ element: AXUIElement, _ name: String) -> AnyObject? {
  var value: AnyObject?
  AXUIElementCopyAttributeValue(element, name as CFString, &value)
  return value
}

func frame(of element: AXUIElement) -> CGRect? {
  guard let position = attribute(element, kAXPositionAttribute), let size = attribute(element, kAXSizeAttribute) else {
    return nil
  }
  var area = CGRect.zero
  AXValueGetValue(position as! AXValue, .cgPoint, &area.origin)
  AXValueGetValue(size as! AXValue, .cgSize, &area.size)
  return area
}

func controls(of window: Int) throws -> [[String: Any]] {
  known = []
  var found: [[String: Any]] = []
  var queue = [try accessibleWindow(window).element]
  while !queue.isEmpty && found.count < maxControls {
    let element = queue.removeFirst()
    queue += attribute(element, kAXChildrenAttribute) as? [AXUIElement] ?? []
    let role = attribute(element, kAXRoleAttribute) as? String ?? ""
    let names = [kAXTitleAttribute, kAXDescriptionAttribute, kAXPlaceholderValueAttribute]
    let name = names.lazy.compactMap { attribute(element, $0) as? String }.first { !$0.isEmpty } ?? ""
    guard let area = frame(of: element), area.width > 0, !(name.isEmpty && containers.contains(role)) else { continue }
    known.append(element)
    let isSecret = attribute(element, kAXSubroleAttribute) as? String == kAXSecureTextFieldSubrole
    let value = isSecret ? nil : attribute(element, kAXValueAttribute)
    let record: [String: Any] = [
      "id": known.count,
      "role": isSecret ? "SecureTextField" : role.replacingOccurrences(of: "AX", with: ""),
      "name": name,
      "value": (value as? String) ?? (value as? NSNumber)?.stringValue ?? "",
      "enabled": attribute(element, kAXEnabledAttribute) as? Bool ?? true,
    ]
    found.append(describe(area).merging(record) { old, _ in old })
  }
  return found
}

func control(_ id: Int?) throws -> AXUIElement {
  guard let id = id, known.indices.contains(id - 1) else {
    throw Failure("That control is not known; list the controls again")
  }
  return known[id - 1]
}

func press(_ id: Int?) throws -> [String: Any] {
  let element = try control(id)
  if AXUIElementPerformAction(element, kAXPressAction as CFString) == .success { return done }
  guard let area = frame(of: element) else { throw Failure("That control can't be pressed") }
  return try usePointer([CGPoint(x: area.midX, y: area.midY)], button: "left", clicks: 1)
}

func set(_ id: Int?, _ name: String, to value: CFTypeRef) throws -> [String: Any] {
  guard AXUIElementSetAttributeValue(try control(id), name as CFString, value) == .success else {
    throw Failure("That control does not accept this")
  }
  return done
}

// MARK: - Mouse and keyboard

let source = CGEventSource(stateID: .hidSystemState)
var heldKeys: [CGKeyCode] = []
var heldButton: (button: CGMouseButton, up: CGEventType)?

func post(_ type: CGEventType, at point: CGPoint, _ button: CGMouseButton = .left, click: Int = 1) {
  let event = CGEvent(mouseEventSource: source, mouseType: type, mouseCursorPosition: point, mouseButton: button)
  event?.setIntegerValueField(.mouseEventClickState, value: Int64(click))
  event?.post(tap: .cghidEventTap)
  usleep(12_000)
}

func usePointer(_ points: [CGPoint], button name: String?, clicks: Int) throws -> [String: Any] {
  guard let first = points.first, let last = points.last else { throw Failure("No position was given") }
  post(.mouseMoved, at: first)
  guard let name = name else { return done }
  let types: (button: CGMouseButton, down: CGEventType, drag: CGEventType, up: CGEventType)
  switch name {
  case "right": types = (.right, .rightMouseDown, .rightMouseDragged, .rightMouseUp)
  case "middle": types = (.center, .otherMouseDown, .otherMouseDragged, .otherMouseUp)
  default: types = (.left, .leftMouseDown, .leftMouseDragged, .leftMouseUp)
  }
  for click in 1...max(1, clicks) {
    heldButton = (types.button, types.up)
    post(types.down, at: first, types.button, click: click)
    if first != last {
      for step in 1...12 {
        let part = Double(step) / 12
        let between = CGPoint(x: first.x + (last.x - first.x) * part, y: first.y + (last.y - first.y) * part)
        post(types.drag, at: between, types.button)
      }
    }
    post(types.up, at: last, types.button, click: click)
    heldButton = nil
  }
  return done
}

func scroll(at point: CGPoint, dx: Double, dy: Double) -> [String: Any] {
  post(.mouseMoved, at: point)
  CGEvent(
    scrollWheelEvent2Source: source, units: .pixel, wheelCount: 2, wheel1: Int32(-dy), wheel2: Int32(-dx), wheel3: 0)?
    .post(tap: .cghidEventTap)
  return done
}

func typeText(_ text: String) -> [String: Any] {
  for character in text {
    if character.isNewline {
      hold([36])
      continue
    }
    let units = Array(String(character).utf16)
    for isDown in [true, false] {
      let event = CGEvent(keyboardEventSource: source, virtualKey: 0, keyDown: isDown)
      event?.keyboardSetUnicodeString(stringLength: units.count, unicodeString: units)
      event?.post(tap: .cghidEventTap)
    }
    usleep(4_000)
  }
  return done
}

let modifiers: [String: (code: CGKeyCode, flag: CGEventFlags)] = [
  "cmd": (55, .maskCommand), "command": (55, .maskCommand), "meta": (55, .maskCommand), "win": (55, .maskCommand),
  "shift": (56, .maskShift), "alt": (58, .maskAlternate), "option": (58, .maskAlternate),
  "ctrl": (59, .maskControl), "control": (59, .maskControl),
]

/// The codes name places on a US keyboard; a dot is a code of another key.
let codes = Array("asdfhgzxcv.bqweryt123465=97-80]ou[ip.lj'k;\\,/nm.")
let namedKeys: [String: CGKeyCode] = [
  "enter": 36, "return": 36, "tab": 48, "space": 49, "backspace": 51, "escape": 53, "esc": 53, "delete": 117,
  "home": 115, "end": 119, "pageup": 116, "pagedown": 121, "left": 123, "right": 124, "down": 125, "up": 126,
  "arrowleft": 123, "arrowright": 124, "arrowdown": 125, "arrowup": 126, ".": 47, "f1": 122, "f2": 120, "f3": 99,
  "f4": 118, "f5": 96, "f6": 97, "f7": 98, "f8": 100, "f9": 101, "f10": 109, "f11": 103, "f12": 111,
]

func press(keys names: [String]) throws -> [String: Any] {
  let pressed: [CGKeyCode] = try names.map { name in
    if let code = modifiers[name]?.code ?? namedKeys[name] { return code }
    guard name.count == 1, let character = name.first, let code = codes.firstIndex(of: character) else {
      throw Failure("There is no key named \(name)")
    }
    return CGKeyCode(code)
  }
  hold(pressed, with: CGEventFlags(names.compactMap { modifiers[$0]?.flag }))
  return done
}

func hold(_ keys: [CGKeyCode], with flags: CGEventFlags = []) {
  for key in keys {
    heldKeys.append(key)
    let event = CGEvent(keyboardEventSource: source, virtualKey: key, keyDown: true)
    event?.flags = flags
    event?.post(tap: .cghidEventTap)
  }
  usleep(12_000)
  releaseKeys()
}

func releaseKeys() {
  for key in heldKeys.reversed() {
    CGEvent(keyboardEventSource: source, virtualKey: key, keyDown: false)?.post(tap: .cghidEventTap)
  }
  heldKeys = []
}

func release() -> [String: Any] {
  releaseKeys()
  if let held = heldButton { post(held.up, at: CGEvent(source: nil)?.location ?? .zero, held.button) }
  heldButton = nil
  return done
}

// MARK: - Apps

func apps() -> [[String: Any]] {
  let home = FileManager.default.homeDirectoryForCurrentUser.path
  let folders = [
    "/Applications", "/Applications/Utilities", "\(home)/Applications", "/System/Applications",
    "/System/Applications/Utilities", "/System/Library/CoreServices",
  ]
  return folders.flatMap { folder -> [[String: Any]] in
    let names = (try? FileManager.default.contentsOfDirectory(atPath: folder)) ?? []
    return names.filter { $0.hasSuffix(".app") }.map { ["name": String($0.dropLast(4)), "target": "\(folder)/\($0)"] }
  }
}

/// The system's own launcher starts the app, so that it does not end together with the worker.
func launch(_ target: String, args: String) throws -> [String: Any] {
  let open = Process()
  open.executableURL = URL(fileURLWithPath: "/usr/bin/open")
  open.arguments = ["-a", target] + (args.isEmpty ? [] : [args])
  open.environment = ["PATH": "/usr/bin:/bin"]
  try open.run()
  open.waitUntilExit()
  guard open.terminationStatus == 0 else { throw Failure("macOS could not open \(target)") }
  return done
}

func permissions(asks: Bool) -> [String: Any] {
  let prompt = [kAXTrustedCheckOptionPrompt.takeUnretainedValue() as String: asks] as CFDictionary
  let accessibility = AXIsProcessTrustedWithOptions(prompt)
  let screenRecording = CGPreflightScreenCaptureAccess() || (asks && CGRequestScreenCaptureAccess())
  return ["screenRecording": screenRecording, "accessibility": accessibility]
}

// MARK: - Requests

func handle(_ request: Request) throws -> Any {
  switch request.kind {
  case "displays": return displays()
  case "capture":
    return try capture(request.area, maxWidth: request.maxWidth ?? 1440, maxHeight: request.maxHeight ?? 1080)
  case "readText": return try readText(request.area)
  case "windows": return windows()
  case "focusWindow": return try focusWindow(request.window ?? 0)
  case "controls": return try controls(of: request.window ?? 0)
  case "press": return try press(request.control)
  case "setValue": return try set(request.control, kAXValueAttribute, to: (request.text ?? "") as CFString)
  case "focusControl": return try set(request.control, kAXFocusedAttribute, to: kCFBooleanTrue)
  case "pointer":
    let points = (request.points ?? []).map(\.point)
    return try usePointer(points, button: request.button, clicks: request.clicks ?? 1)
  case "scroll": return scroll(at: request.area.origin, dx: request.dx ?? 0, dy: request.dy ?? 0)
  case "typeText": return typeText(request.text ?? "")
  case "keys": return try press(keys: request.keys ?? [])
  case "release": return release()
  case "apps": return apps()
  case "launch": return try launch(request.target ?? "", args: request.args ?? "")
  case "permissions": return permissions(asks: request.asks ?? false)
  default: throw Failure("Unknown request: \(request.kind)")
  }
}

while let line = readLine() {
  guard let request = try? JSONDecoder().decode(Request.self, from: Data(line.utf8)) else { continue }
  var response: [String: Any] = ["id": request.id]
  do { response["result"] = try handle(request) } catch { response["error"] = error.localizedDescription }
  guard let data = try? JSONSerialization.data(withJSONObject: response) else { continue }
  FileHandle.standardOutput.write(data + Data("\n".utf8))
}
_ = release()
