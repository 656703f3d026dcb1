// The control overlay for macOS. `control-overlay.ts` starts one process and describes when it shows.
//
// Argument: the title of the window with the Stop button.
// Input, one JSON object per line: the commands of `overlay-helper.ts`. The end of the input ends the process.
// Output: {"kind":"stop"} for each press of the Stop button.
//
// Positions come in points from the top-left corner of the primary display; AppKit counts from its bottom-left corner.

import AppKit

struct Rect: Decodable {
  let x: Double
  let y: Double
  let w: Double
  let h: Double
}

struct Command: Decodable {
  let kind: String
  let rect: Rect?
}

let purple = NSColor(red: 168 / 255, green: 85 / 255, blue: 247 / 255, alpha: 1)
let isAnimated = !NSWorkspace.shared.accessibilityDisplayShouldReduceMotion
let framePadding: CGFloat = 10
let haloSize: CGFloat = 56

/// A transparent window above all others, on every space. It never takes the focus, and screenshots leave it out.
final class OverlayWindow: NSPanel {
  init(frame: NSRect, view: NSView, isClickThrough: Bool = true) {
    super.init(contentRect: frame, styleMask: [.borderless, .nonactivatingPanel], backing: .buffered, defer: false)
    isOpaque = false
    backgroundColor = .clear
    hasShadow = false
    hidesOnDeactivate = false
    isReleasedWhenClosed = false
    level = .screenSaver
    collectionBehavior = [.canJoinAllSpaces, .fullScreenAuxiliary, .stationary, .ignoresCycle]
    ignoresMouseEvents = isClickThrough
    sharingType = .none
    contentView = view
  }

  override var canBecomeKey: Bool { false }
  override var canBecomeMain: Bool { false }
}

/// A view whose layer pulses between full opacity and `low`.
class PulsingView: NSView {
  init(low: Float, seconds: Double) {
    super.init(frame: .zero)
    wantsLayer = true
    guard isAnimated else { return }
    let pulse = CABasicAnimation(keyPath: "opacity")
    pulse.fromValue = 1
    pulse.toValue = low
    pulse.duration = seconds / 2
    pulse.autoreverses = true
    pulse.repeatCount = .infinity
    layer?.add(pulse, forKey: "pulse")
  }

  required init?(coder: NSCoder) { fatalError("not used") }
}

/// A purple line around an area, with glows that fade inwards and, for a frame, outwards.
final class EdgeView: PulsingView {
  private let inset: CGFloat
  private let radius: CGFloat

  init(inset: CGFloat, radius: CGFloat, low: Float) {
    self.inset = inset
    self.radius = radius
    super.init(low: low, seconds: 1.8)
  }

  required init?(coder: NSCoder) { fatalError("not used") }

  override func draw(_ dirtyRect: NSRect) {
    let edge = bounds.insetBy(dx: inset + 1.5, dy: inset + 1.5)
    for (width, opacity) in [(28.0, 0.08), (16.0, 0.12), (8.0, 0.25), (3.0, 0.95)] {
      let path = NSBezierPath(roundedRect: edge, xRadius: radius, yRadius: radius)
      path.lineWidth = width
      purple.withAlphaComponent(opacity).setStroke()
      path.stroke()
    }
  }
}

final class HaloView: PulsingView {
  init() { super.init(low: 0.6, seconds: 1.2) }

  required init?(coder: NSCoder) { fatalError("not used") }

  override func draw(_ dirtyRect: NSRect) {
    let circle = NSBezierPath(ovalIn: bounds.insetBy(dx: 8, dy: 8))
    NSGradient(starting: purple.withAlphaComponent(0.35), ending: purple.withAlphaComponent(0))?
      .draw(in: circle, relativeCenterPosition: .zero)
    circle.lineWidth = 2
    purple.setStroke()
    circle.stroke()
  }
}

/// The bar with the Stop button.
final class PillView: NSView {
  private let button = NSRect(x: 258, y: 6, width: 66, height: 28)
  private var isHovered = false

  override func updateTrackingAreas() {
    trackingAreas.forEach(removeTrackingArea)
    let options: NSTrackingArea.Options = [.mouseEnteredAndExited, .activeAlways]
    addTrackingArea(NSTrackingArea(rect: button, options: options, owner: self))
    super.updateTrackingAreas()
  }

  override func acceptsFirstMouse(for event: NSEvent?) -> Bool { true }

  override func mouseEntered(with event: NSEvent) { setHovered(true) }

  override func mouseExited(with event: NSEvent) { setHovered(false) }

  override func mouseUp(with event: NSEvent) {
    guard button.contains(convert(event.locationInWindow, from: nil)) else { return }
    FileHandle.standardOutput.write(Data("{\"kind\":\"stop\"}\n".utf8))
  }

  override func draw(_ dirtyRect: NSRect) {
    let bar = NSBezierPath(roundedRect: bounds.insetBy(dx: 1, dy: 1), xRadius: 19, yRadius: 19)
    NSColor(red: 0.09, green: 0.05, blue: 0.15, alpha: 0.94).setFill()
    bar.fill()
    bar.lineWidth = 1.5
    purple.setStroke()
    bar.stroke()
    purple.setFill()
    NSBezierPath(ovalIn: NSRect(x: 16, y: 15, width: 10, height: 10)).fill()
    write("Orvane controlling this screen", at: NSPoint(x: 34, y: 12))
    NSColor(red: isHovered ? 0.72 : 0.86, green: isHovered ? 0.11 : 0.15, blue: isHovered ? 0.11 : 0.15, alpha: 1)
      .setFill()
    NSBezierPath(roundedRect: button, xRadius: 14, yRadius: 14).fill()
    write("Stop", at: NSPoint(x: button.minX + 18, y: 12))
  }

  private func write(_ text: String, at point: NSPoint) {
    let font = NSFont.systemFont(ofSize: 13, weight: .semibold)
    (text as NSString).draw(at: point, withAttributes: [.font: font, .foregroundColor: NSColor.white])
  }

  private func setHovered(_ value: Bool) {
    isHovered = value
    needsDisplay = true
  }
}

/// All members are used on the main thread only.
final class Overlay {
  private let title: String
  private var edges: [OverlayWindow] = []
  private var pill: OverlayWindow?
  private var frame: OverlayWindow?
  private var halo: OverlayWindow?
  private var follower: Timer?
  private var isVisible = false

  init(title: String) {
    self.title = title
    NotificationCenter.default.addObserver(
      forName: NSApplication.didChangeScreenParametersNotification, object: nil, queue: .main
    ) { [weak self] _ in self?.rebuild() }
  }

  func handle(_ command: Command) {
    switch command.kind {
    case "show": show()
    case "hide": hide()
    case "frame": place(frame: command.rect)
    default: break  // The bot has no pointer of its own here: the halo follows the real one.
    }
  }

  private func show() {
    isVisible = true
    if edges.isEmpty { build() }
    edges.forEach { $0.orderFrontRegardless() }
    pill?.orderFrontRegardless()
    let halo = self.halo ?? OverlayWindow(frame: haloFrame(), view: HaloView())
    self.halo = halo
    halo.orderFrontRegardless()
    follower?.invalidate()
    follower = Timer.scheduledTimer(withTimeInterval: 0.016, repeats: true) { [weak self] _ in
      guard let self = self, halo.frame.origin != self.haloFrame().origin else { return }
      halo.setFrameOrigin(self.haloFrame().origin)
    }
  }

  private func hide() {
    isVisible = false
    follower?.invalidate()
    follower = nil
    (edges + [pill, frame, halo].compactMap { $0 }).forEach { $0.orderOut(nil) }
  }

  private func rebuild() {
    let wasVisible = isVisible
    hide()
    edges = []
    pill = nil
    if wasVisible { show() }
  }

  private func build() {
    edges = NSScreen.screens.map { OverlayWindow(frame: $0.frame, view: EdgeView(inset: 0, radius: 0, low: 0.55)) }
    guard let area = NSScreen.screens.first?.visibleFrame else { return }
    let place = NSRect(x: (area.midX - 165).rounded(), y: area.maxY - 14 - 40, width: 330, height: 40)
    pill = OverlayWindow(frame: place, view: PillView(), isClickThrough: false)
    pill?.title = title
  }

  private func place(frame rect: Rect?) {
    guard let rect = rect, isVisible, let primary = NSScreen.screens.first else {
      frame?.orderOut(nil)
      return
    }
    let bottom = primary.frame.height - rect.y - rect.h
    let place = NSRect(x: rect.x, y: bottom, width: rect.w, height: rect.h)
      .insetBy(dx: -framePadding, dy: -framePadding).integral
    let window = frame ?? OverlayWindow(frame: place, view: EdgeView(inset: framePadding - 2, radius: 10, low: 0.6))
    frame = window
    window.setFrame(place, display: true)
    window.orderFrontRegardless()
  }

  private func haloFrame() -> NSRect {
    let pointer = NSEvent.mouseLocation
    return NSRect(x: pointer.x - haloSize / 2, y: pointer.y - haloSize / 2, width: haloSize, height: haloSize)
  }
}

let app = NSApplication.shared
app.setActivationPolicy(.accessory)
let overlay = Overlay(title: CommandLine.arguments.dropFirst().first ?? "")
Thread.detachNewThread {
  while let line = readLine() {
    guard let command = try? JSONDecoder().decode(Command.self, from: Data(line.utf8)) else { continue }
    DispatchQueue.main.async { overlay.handle(command) }
  }
  exit(0)
}
app.run()
