// The control overlay for Windows. `control-overlay.ts` starts one process and describes when it shows.
//
// Argument: the title of the window with the Stop button.
// Input, one JSON object per line: the commands of `overlay-helper.ts`. The end of the input ends the process.
// Output: {"kind":"stop"} for each press of the Stop button.
//
// The process is aware of each display's scale, so that all positions are physical pixels. The compiler that comes with
// Windows knows only C# 5.

using System;
using System.Collections.Generic;
using System.Drawing;
using System.Drawing.Drawing2D;
using System.Drawing.Imaging;
using System.Drawing.Text;
using System.Runtime.InteropServices;
using System.Text;
using System.Threading;
using System.Web.Script.Serialization;
using System.Windows.Forms;
using Microsoft.Win32;

static class Program
{
    [DllImport("user32.dll")]
    static extern bool SetProcessDpiAwarenessContext(IntPtr context);

    static readonly IntPtr PerMonitorV2 = new IntPtr(-4);

    [STAThread]
    static void Main(string[] args)
    {
        try { SetProcessDpiAwarenessContext(PerMonitorV2); }
        catch (EntryPointNotFoundException) { } // Older than Windows 10: all displays have one scale.
        Overlay overlay = new Overlay(args.Length > 0 ? args[0] : "");
        Thread input = new Thread(delegate()
        {
            JavaScriptSerializer json = new JavaScriptSerializer();
            System.IO.StreamReader reader = new System.IO.StreamReader(Console.OpenStandardInput(), new UTF8Encoding(false));
            string line;
            while ((line = reader.ReadLine()) != null)
            {
                Dictionary<string, object> command = json.Deserialize<Dictionary<string, object>>(line);
                overlay.BeginInvoke((MethodInvoker)delegate { overlay.Execute(command); });
            }
            Environment.Exit(0);
        });
        input.IsBackground = true;
        input.Start();
        Application.Run();
    }
}

/// Owns all windows. It is itself an invisible control, through which the input's thread reaches the user interface.
sealed class Overlay : Control
{
    const int GlowWidth = 28;
    const int PillTop = 14;
    const int FramePadding = 10;
    const int PointerInset = 24;
    const double GlideMs = 220;
    const double RippleMs = 550;

    readonly string title;
    readonly bool isAnimated = SystemInformation.UIEffectsEnabled && AreAnimationsOn();
    readonly System.Windows.Forms.Timer clock = new System.Windows.Forms.Timer();
    readonly List<LayeredWindow> glows = new List<LayeredWindow>();
    PillWindow pill;
    LayeredWindow frame;
    LayeredWindow pointer;
    bool isVisible;
    Point glideStart, glideEnd;
    DateTime glideBegan = DateTime.MinValue, rippleBegan = DateTime.MinValue;
    bool ripplesAtEnd;

    [DllImport("user32.dll")]
    static extern bool SystemParametersInfo(uint action, uint parameter, out bool value, uint flags);

    static bool AreAnimationsOn()
    {
        const uint ClientAreaAnimation = 0x1042;
        bool isOn;
        return !SystemParametersInfo(ClientAreaAnimation, 0, out isOn, 0) || isOn;
    }

    public Overlay(string title)
    {
        this.title = title;
        CreateHandle();
        clock.Interval = 16;
        clock.Tick += delegate { Animate(); };
        SystemEvents.DisplaySettingsChanged += delegate { BeginInvoke((MethodInvoker)Rebuild); };
    }

    public void Execute(Dictionary<string, object> command)
    {
        switch ((string)command["kind"])
        {
            case "show":
                Display();
                break;
            case "hide":
                Conceal();
                break;
            case "frame":
                PlaceFrame(command["rect"] as Dictionary<string, object>);
                break;
            case "point":
                MovePointer(ToInt(command["x"]), ToInt(command["y"]), (bool)command["ripples"]);
                break;
        }
    }

    void Display()
    {
        if (glows.Count == 0) Build();
        isVisible = true;
        foreach (LayeredWindow glow in glows) glow.Appear();
        pill.Appear();
        clock.Start();
    }

    void Conceal()
    {
        isVisible = false;
        clock.Stop();
        foreach (LayeredWindow glow in glows) glow.Hide();
        if (pill != null) pill.Hide();
        if (frame != null) frame.Hide();
        if (pointer != null) pointer.Hide();
    }

    void Rebuild()
    {
        bool wasVisible = isVisible;
        Conceal();
        foreach (LayeredWindow glow in glows) glow.Dispose();
        glows.Clear();
        if (pill != null) pill.Dispose();
        pill = null;
        if (wasVisible) Display();
    }

    void Build()
    {
        foreach (Screen screen in Screen.AllScreens)
        {
            Rectangle all = screen.Bounds;
            int inner = all.Height - 2 * GlowWidth;
            AddGlow(new Rectangle(all.Left, all.Top, all.Width, GlowWidth), 90);
            AddGlow(new Rectangle(all.Left, all.Bottom - GlowWidth, all.Width, GlowWidth), 270);
            AddGlow(new Rectangle(all.Left, all.Top + GlowWidth, GlowWidth, inner), 0);
            AddGlow(new Rectangle(all.Right - GlowWidth, all.Top + GlowWidth, GlowWidth, inner), 180);
        }
        Rectangle area = Screen.PrimaryScreen.WorkingArea;
        pill = new PillWindow(title);
        pill.MoveTo(new Point(area.Left + (area.Width - pill.Size.Width) / 2, area.Top + PillTop));
    }

    /// The glow is strongest at the display's edge and fades inwards, which is the direction of the angle.
    void AddGlow(Rectangle place, float angle)
    {
        using (Bitmap bitmap = new Bitmap(place.Width, place.Height, PixelFormat.Format32bppPArgb))
        using (Graphics graphics = Graphics.FromImage(bitmap))
        {
            Rectangle whole = new Rectangle(0, 0, place.Width, place.Height);
            using (LinearGradientBrush fade = new LinearGradientBrush(whole, Purple.WithAlpha(0.6), Purple.WithAlpha(0), angle))
                graphics.FillRectangle(fade, whole);
            using (SolidBrush line = new SolidBrush(Purple.WithAlpha(0.95)))
            {
                if (angle == 90) graphics.FillRectangle(line, 0, 0, place.Width, 3);
                else if (angle == 270) graphics.FillRectangle(line, 0, place.Height - 3, place.Width, 3);
                else if (angle == 0) graphics.FillRectangle(line, 0, 0, 3, place.Height);
                else graphics.FillRectangle(line, place.Width - 3, 0, 3, place.Height);
            }
            LayeredWindow glow = new LayeredWindow(true);
            glow.Draw(bitmap, place.Location);
            glows.Add(glow);
        }
    }

    void PlaceFrame(Dictionary<string, object> rect)
    {
        if (rect == null || !isVisible)
        {
            if (frame != null) frame.Hide();
            return;
        }
        Rectangle place = new Rectangle(ToInt(rect["x"]), ToInt(rect["y"]), ToInt(rect["w"]), ToInt(rect["h"]));
        place.Inflate(FramePadding, FramePadding);
        if (frame == null) frame = new LayeredWindow(true);
        using (Bitmap bitmap = new Bitmap(place.Width, place.Height, PixelFormat.Format32bppPArgb))
        using (Graphics graphics = Graphics.FromImage(bitmap))
        {
            graphics.SmoothingMode = SmoothingMode.AntiAlias;
            for (int distance = FramePadding; distance >= 0; distance -= 2)
            {
                double opacity = distance == 0 ? 0.95 : 0.3 * (1 - distance / (double)FramePadding);
                Rectangle edge = new Rectangle(0, 0, place.Width - 1, place.Height - 1);
                edge.Inflate(distance - FramePadding, distance - FramePadding);
                using (GraphicsPath path = Shapes.Rounded(edge, 10 + distance))
                using (Pen pen = new Pen(Purple.WithAlpha(opacity), 3)) graphics.DrawPath(pen, path);
            }
            frame.Draw(bitmap, place.Location);
        }
        frame.Appear();
    }

    void MovePointer(int x, int y, bool ripples)
    {
        if (!isVisible) return;
        int inset = (int)(PointerInset * Shapes.Scale);
        Point target = new Point(x - inset, y - inset);
        bool isNew = pointer == null || !pointer.Visible;
        if (pointer == null) pointer = new LayeredWindow(true);
        glideStart = isNew ? target : pointer.Position;
        glideEnd = target;
        glideBegan = DateTime.UtcNow;
        ripplesAtEnd = ripples;
        DrawPointer(glideStart, -1);
        pointer.Appear();
    }

    void Animate()
    {
        if (isAnimated)
        {
            double phase = (1 + Math.Cos(Environment.TickCount % 1800 / 1800.0 * 2 * Math.PI)) / 2;
            foreach (LayeredWindow glow in glows) glow.Fade(0.55 + 0.45 * phase);
            if (frame != null && frame.Visible) frame.Fade(0.6 + 0.4 * phase);
        }
        if (pointer == null || !pointer.Visible) return;
        if (glideBegan != DateTime.MinValue)
        {
            double part = Math.Min(1, (DateTime.UtcNow - glideBegan).TotalMilliseconds / GlideMs);
            double eased = 1 - Math.Pow(1 - part, 3);
            pointer.MoveTo(new Point(
                glideStart.X + (int)Math.Round((glideEnd.X - glideStart.X) * eased),
                glideStart.Y + (int)Math.Round((glideEnd.Y - glideStart.Y) * eased)));
            if (part < 1) return;
            glideBegan = DateTime.MinValue;
            if (ripplesAtEnd && isAnimated) rippleBegan = DateTime.UtcNow;
        }
        if (rippleBegan == DateTime.MinValue) return;
        double ripple = (DateTime.UtcNow - rippleBegan).TotalMilliseconds / RippleMs;
        if (ripple >= 1) rippleBegan = DateTime.MinValue;
        DrawPointer(glideEnd, ripple < 1 ? ripple : -1);
    }

    /// Draws the arrow, its name tag and, unless negative, the ripple at a stage from 0 to 1.
    void DrawPointer(Point place, double ripple)
    {
        using (Bitmap bitmap = new Bitmap((int)(150 * Shapes.Scale), (int)(66 * Shapes.Scale), PixelFormat.Format32bppPArgb))
        using (Graphics graphics = Graphics.FromImage(bitmap))
        {
            graphics.ScaleTransform(Shapes.Scale, Shapes.Scale);
            graphics.SmoothingMode = SmoothingMode.AntiAlias;
            graphics.TextRenderingHint = TextRenderingHint.AntiAliasGridFit;
            if (ripple >= 0)
            {
                float size = (float)(36 * (0.2 + 0.9 * ripple));
                using (Pen ring = new Pen(Purple.WithAlpha(1 - ripple), 3))
                    graphics.DrawEllipse(ring, PointerInset - size / 2, PointerInset - size / 2, size, size);
            }
            PointF[] arrow = { new PointF(0, 0), new PointF(0, 23), new PointF(6, 18), new PointF(10, 26), new PointF(14, 24), new PointF(10, 16), new PointF(18, 16) };
            for (int at = 0; at < arrow.Length; at++) arrow[at] = new PointF(arrow[at].X + PointerInset, arrow[at].Y + PointerInset);
            using (SolidBrush fill = new SolidBrush(Purple.WithAlpha(1))) graphics.FillPolygon(fill, arrow);
            using (Pen outline = new Pen(Color.White, 1.5f)) graphics.DrawPolygon(outline, arrow);
            Rectangle tag = new Rectangle(PointerInset + 14, PointerInset + 20, 58, 20);
            using (GraphicsPath path = Shapes.Rounded(tag, 8))
            using (SolidBrush fill = new SolidBrush(Purple.WithAlpha(1))) graphics.FillPath(fill, path);
            using (Font font = new Font("Segoe UI", 11, FontStyle.Bold, GraphicsUnit.Pixel))
                Shapes.Label(graphics, "Orvane", font, Color.White, tag, StringAlignment.Center);
            pointer.Draw(bitmap, place);
        }
    }

    static int ToInt(object number)
    {
        return (int)Math.Round(Convert.ToDouble(number));
    }
}

static class Purple
{
    public static Color WithAlpha(double opacity)
    {
        return Color.FromArgb((int)Math.Round(255 * opacity), 168, 85, 247);
    }
}

static class Shapes
{
    /// The primary display's: 1 at 96 pixels per inch.
    public static readonly float Scale = ReadScale();

    static float ReadScale()
    {
        using (Graphics graphics = Graphics.FromHwnd(IntPtr.Zero)) return graphics.DpiX / 96;
    }

    public static GraphicsPath Rounded(Rectangle place, int radius)
    {
        int size = 2 * Math.Min(radius, Math.Min(place.Width, place.Height) / 2);
        GraphicsPath path = new GraphicsPath();
        if (size <= 0)
        {
            path.AddRectangle(place);
            return path;
        }
        path.AddArc(place.Left, place.Top, size, size, 180, 90);
        path.AddArc(place.Right - size, place.Top, size, size, 270, 90);
        path.AddArc(place.Right - size, place.Bottom - size, size, size, 0, 90);
        path.AddArc(place.Left, place.Bottom - size, size, size, 90, 90);
        path.CloseFigure();
        return path;
    }

    public static void Label(Graphics graphics, string text, Font font, Color color, Rectangle place, StringAlignment alignment)
    {
        using (StringFormat format = new StringFormat())
        using (SolidBrush brush = new SolidBrush(color))
        {
            format.Alignment = alignment;
            format.LineAlignment = StringAlignment.Center;
            format.FormatFlags = StringFormatFlags.NoWrap;
            graphics.DrawString(text, font, brush, place, format);
        }
    }
}

/// A window with the transparency of its picture. It never takes the focus, and screenshots leave it out.
class LayeredWindow : Form
{
    const int TopMostStyle = 0x8, ClickThrough = 0x20, ToolWindow = 0x80, Layered = 0x80000, NoActivate = 0x8000000;
    const int MouseActivate = 0x21, DoNotActivate = 3;
    const uint ExcludeFromCapture = 0x11, UseAlpha = 2, KeepPlaceAndSize = 0x1 | 0x2 | 0x10 | 0x40;

    readonly bool isClickThrough;
    double opacity = 1;
    public Point Position { get; private set; }

    [StructLayout(LayoutKind.Sequential, Pack = 1)]
    struct Blend
    {
        public byte Operation, Flags, Alpha, Format;
    }

    [DllImport("user32.dll")]
    static extern bool SetWindowDisplayAffinity(IntPtr window, uint affinity);
    [DllImport("user32.dll")]
    static extern bool SetWindowPos(IntPtr window, IntPtr after, int x, int y, int width, int height, uint flags);
    [DllImport("user32.dll")]
    static extern bool UpdateLayeredWindow(IntPtr window, IntPtr screen, ref Point place, ref Size size, IntPtr source, ref Point from, int key, ref Blend blend, uint flags);
    [DllImport("user32.dll", EntryPoint = "UpdateLayeredWindow")]
    static extern bool UpdateOpacity(IntPtr window, IntPtr screen, IntPtr place, IntPtr size, IntPtr source, IntPtr from, int key, ref Blend blend, uint flags);
    [DllImport("user32.dll")]
    static extern IntPtr GetDC(IntPtr window);
    [DllImport("user32.dll")]
    static extern int ReleaseDC(IntPtr window, IntPtr context);
    [DllImport("gdi32.dll")]
    static extern IntPtr CreateCompatibleDC(IntPtr context);
    [DllImport("gdi32.dll")]
    static extern bool DeleteDC(IntPtr context);
    [DllImport("gdi32.dll")]
    static extern IntPtr SelectObject(IntPtr context, IntPtr item);
    [DllImport("gdi32.dll")]
    static extern bool DeleteObject(IntPtr item);

    public LayeredWindow(bool isClickThrough)
    {
        this.isClickThrough = isClickThrough;
        FormBorderStyle = FormBorderStyle.None;
        ShowInTaskbar = false;
        StartPosition = FormStartPosition.Manual;
        AutoScaleMode = AutoScaleMode.None;
    }

    protected override bool ShowWithoutActivation
    {
        get { return true; }
    }

    protected override CreateParams CreateParams
    {
        get
        {
            CreateParams parameters = base.CreateParams;
            parameters.ExStyle |= TopMostStyle | ToolWindow | Layered | NoActivate | (isClickThrough ? ClickThrough : 0);
            return parameters;
        }
    }

    protected override void OnHandleCreated(EventArgs e)
    {
        base.OnHandleCreated(e);
        SetWindowDisplayAffinity(Handle, ExcludeFromCapture);
    }

    protected override void WndProc(ref Message message)
    {
        if (message.Msg == MouseActivate) message.Result = new IntPtr(DoNotActivate);
        else base.WndProc(ref message);
    }

    public void Appear()
    {
        IntPtr topMost = new IntPtr(-1);
        if (!Visible) Show();
        SetWindowPos(Handle, topMost, 0, 0, 0, 0, KeepPlaceAndSize);
    }

    public void MoveTo(Point place)
    {
        const uint KeepSize = 0x1 | 0x4 | 0x10;
        Position = place;
        SetWindowPos(Handle, IntPtr.Zero, place.X, place.Y, 0, 0, KeepSize);
    }

    public void Fade(double value)
    {
        opacity = value;
        Blend blend = CurrentBlend();
        UpdateOpacity(Handle, IntPtr.Zero, IntPtr.Zero, IntPtr.Zero, IntPtr.Zero, IntPtr.Zero, 0, ref blend, UseAlpha);
    }

    /// Replaces the window's content, place and size. The bitmap has premultiplied alpha.
    public void Draw(Bitmap bitmap, Point place)
    {
        IntPtr screen = GetDC(IntPtr.Zero);
        IntPtr memory = CreateCompatibleDC(screen);
        IntPtr picture = bitmap.GetHbitmap(Color.FromArgb(0));
        IntPtr before = SelectObject(memory, picture);
        Size size = bitmap.Size;
        Point origin = Point.Empty;
        Blend blend = CurrentBlend();
        UpdateLayeredWindow(Handle, screen, ref place, ref size, memory, ref origin, 0, ref blend, UseAlpha);
        SelectObject(memory, before);
        DeleteObject(picture);
        DeleteDC(memory);
        ReleaseDC(IntPtr.Zero, screen);
        Position = place;
    }

    Blend CurrentBlend()
    {
        Blend blend = new Blend();
        blend.Alpha = (byte)Math.Round(255 * opacity);
        blend.Format = 1;
        return blend;
    }
}

/// The bar with the Stop button.
sealed class PillWindow : LayeredWindow
{
    const int BarWidth = 330, BarHeight = 40;
    static readonly Rectangle Button = new Rectangle(258, 6, 66, 28);
    bool isHovered;

    public new Size Size
    {
        get { return new Size((int)(BarWidth * Shapes.Scale), (int)(BarHeight * Shapes.Scale)); }
    }

    static bool IsOnButton(MouseEventArgs e)
    {
        return Button.Contains((int)(e.X / Shapes.Scale), (int)(e.Y / Shapes.Scale));
    }

    public PillWindow(string title) : base(false)
    {
        Text = title;
        Redraw();
    }

    protected override void OnMouseMove(MouseEventArgs e)
    {
        SetHovered(IsOnButton(e));
    }

    protected override void OnMouseLeave(EventArgs e)
    {
        SetHovered(false);
    }

    protected override void OnMouseUp(MouseEventArgs e)
    {
        if (e.Button != MouseButtons.Left || !IsOnButton(e)) return;
        Console.Out.WriteLine("{\"kind\":\"stop\"}");
        Console.Out.Flush();
    }

    void SetHovered(bool value)
    {
        if (value == isHovered) return;
        isHovered = value;
        Redraw();
    }

    void Redraw()
    {
        using (Bitmap bitmap = new Bitmap(Size.Width, Size.Height, PixelFormat.Format32bppPArgb))
        using (Graphics graphics = Graphics.FromImage(bitmap))
        using (Font font = new Font("Segoe UI Semibold", 13, GraphicsUnit.Pixel))
        {
            graphics.ScaleTransform(Shapes.Scale, Shapes.Scale);
            graphics.SmoothingMode = SmoothingMode.AntiAlias;
            graphics.TextRenderingHint = TextRenderingHint.AntiAliasGridFit;
            using (GraphicsPath bar = Shapes.Rounded(new Rectangle(1, 1, BarWidth - 3, BarHeight - 3), 20))
            using (SolidBrush fill = new SolidBrush(Color.FromArgb(240, 24, 12, 38)))
            using (Pen border = new Pen(Purple.WithAlpha(0.9), 1.5f))
            {
                graphics.FillPath(fill, bar);
                graphics.DrawPath(border, bar);
            }
            using (SolidBrush dot = new SolidBrush(Purple.WithAlpha(1))) graphics.FillEllipse(dot, 16, 15, 10, 10);
            Shapes.Label(graphics, "Orvane controlling this screen", font, Color.White, new Rectangle(34, 0, 222, BarHeight), StringAlignment.Near);
            Color red = isHovered ? Color.FromArgb(185, 28, 28) : Color.FromArgb(220, 38, 38);
            using (GraphicsPath path = Shapes.Rounded(Button, 14))
            using (SolidBrush fill = new SolidBrush(red)) graphics.FillPath(fill, path);
            Shapes.Label(graphics, "Stop", font, Color.White, Button, StringAlignment.Center);
            Draw(bitmap, Position);
        }
    }
}
