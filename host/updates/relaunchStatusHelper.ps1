# The status window of an update on Windows. Lumora starts it with the path of its configuration.
#
# It stays on screen while the old copy quits, the setup program runs and the new copy opens. The
# first half decides what to show and touches the system only through the bridge that it is given;
# the second half is that bridge. See relaunchStatus.ts for the files shared with the program.
#
# Only plain ASCII here: without a byte order mark, this file is read in the system's code page. All
# words that the user sees come from the configuration.

param([string]$ConfigPath, [string]$Stage)

$ErrorActionPreference = 'Stop'

$DefaultLateMs = 60000
# An old copy that has not quit by then is left to install the update in its own time.
$PrepareLimitMs = 300000
$GiveUpMs = 1800000
$TickMs = 400

# What the window shows

function Test-BusyPhase($phase) {
    return $phase -eq 'updating' -or $phase -eq 'opening'
}

# Frames from the top left of the window's content. The first button is primary, and rightmost.
function Get-StatusLayout($phase) {
    $ids = switch ($phase) {
        'late' { 'open', 'close' }
        'mismatch' { 'ok' }
    }
    $right = 416
    $buttons = @(foreach ($id in $ids) {
        $width = if ($id -eq 'open') { 150 } else { 84 }
        $left = $right - $width
        $right = $left - 8
        @{ id = $id; frame = @($left, 102, $width, 32) }
    })
    return @{
        size = @(440, 150)
        icon = @(24, 24, 64, 64)
        title = @(108, 24, 308, 22)
        detail = @(108, 50, 308, 44)
        bar = @(108, 100, 308, 12)
        buttons = $buttons
    }
}

# What happens next

# One look at the world. $seen holds now, appRunning (the old copy), setupRunning, opened (the
# version in the hand-over record) and the user's action.
function Get-NextStatus($state, $seen, $config) {
    $next = @{
        phase = $state.phase; since = $state.since; goneAt = $state.goneAt
        close = $false; openApp = $false; reason = $null
    }
    $age = $seen.now - $config.startedAt

    if ($seen.action -eq 'close') { return Close-Status $next 'close' }
    if ($age -ge $GiveUpMs) { return Close-Status $next 'gave up' }
    if ($null -eq $next.goneAt -and -not $seen.appRunning -and -not $seen.setupRunning) {
        $next.goneAt = $seen.now
    }
    if ($state.phase -eq 'mismatch') { return $next }

    if ($seen.opened) {
        if ($seen.opened -cne $config.version) { return Enter-Phase $next 'mismatch' $seen.now }
        if ($seen.setupRunning) {
            return Close-Status $next 'new version opened while setup was still exiting'
        }
        return Close-Status $next 'new version opened'
    }
    if ($seen.action -eq 'open' -and $state.phase -eq 'late') {
        $next.openApp = $true
        return Enter-Phase $next 'opening' $seen.now
    }
    if ($null -eq $next.goneAt) {
        # A slow setup program has no limit of its own.
        if ($seen.appRunning -and $age -ge $PrepareLimitMs) {
            return Close-Status $next 'old copy did not quit'
        }
        return $next
    }
    $lateMs = if ($config.lateMs) { $config.lateMs } else { $DefaultLateMs }
    $waitingSince = switch ($state.phase) {
        'updating' { $next.goneAt }
        'opening' { $state.since }
    }
    if ($null -ne $waitingSince -and $seen.now - $waitingSince -ge $lateMs) {
        return Enter-Phase $next 'late' $seen.now
    }
    return $next
}

function Enter-Phase($next, $phase, $now) {
    $next.phase = $phase
    $next.since = $now
    return $next
}

function Close-Status($next, $reason) {
    $next.close = $true
    $next.reason = $reason
    return $next
}

# The record, unless it is damaged or belongs to another update.
function Read-Handover($text, $token) {
    if (-not $text) { return $null }
    try { $record = ConvertFrom-Json $text } catch { return $null }
    if ($record.token -is [string] -and $record.token -ceq $token) { return $record }
    return $null
}

function Get-OpenedVersion($text, $token) {
    $record = Read-Handover $text $token
    if ($record -and $record.opened -is [string] -and $record.opened) { return $record.opened }
    return $null
}

# Shows the window, and follows the update until the window may go.
function Watch-Update($config, $bridge) {
    $state = @{ phase = 'updating'; since = (& $bridge.now); goneAt = $null }
    $appRunning = $true
    $setupRunning = $false
    $lastLook = $null
    & $bridge.log "showing updating for $($config.fromVersion) -> $($config.version)"
    & $bridge.show 'updating'

    while ($true) {
        $action = & $bridge.pump ($TickMs / 1000)
        $now = & $bridge.now
        if (-not $action -and $null -ne $lastLook -and $now - $lastLook -lt $TickMs) { continue }
        $lastLook = $now

        $appWasRunning = $appRunning
        $appRunning = & $bridge.appRunning
        if ($appWasRunning -and -not $appRunning) { & $bridge.log 'old copy quit' }
        $setupWasRunning = $setupRunning
        $setupRunning = & $bridge.setupRunning
        if ($setupRunning -and -not $setupWasRunning) { & $bridge.log 'setup running' }
        if ($setupWasRunning -and -not $setupRunning) { & $bridge.log 'setup finished' }

        $next = Get-NextStatus $state @{
            now = $now
            action = $action
            appRunning = $appRunning
            setupRunning = $setupRunning
            opened = Get-OpenedVersion (& $bridge.readHandover) $config.token
        } $config
        if ($next.openApp) {
            $asked = & $bridge.openApp
            & $bridge.log $(if ($asked) { 'asked Windows to open Lumora' } else { 'could not open Lumora' })
        }
        if ($next.close) {
            & $bridge.log "closing in phase $($next.phase) ($($next.reason))"
            break
        }
        if ($next.phase -ne $state.phase) {
            & $bridge.log "phase $($next.phase)"
            & $bridge.show $next.phase
        }
        $state = $next
    }
    & $bridge.finish
}

# The bridge to Windows. Its state is in the script's scope, where the window's events find it.

function New-StatusBridge($config) {
    $script:config = $config
    $script:lines = @()
    $script:pending = $null
    $script:finishing = $false
    try {
        $process = [System.Diagnostics.Process]::GetCurrentProcess()
        $delay = ([DateTimeOffset]$process.StartTime).ToUnixTimeMilliseconds() - $config.startedAt
        Add-LogLine "window process started $delay ms after the app asked"
    } catch { }

    $watch = [System.Diagnostics.Stopwatch]::StartNew()
    Add-Type -AssemblyName System.Windows.Forms
    Add-Type -AssemblyName System.Drawing
    Add-LogLine "WinForms loaded in $($watch.ElapsedMilliseconds) ms"
    $watch.Restart()
    $script:native = Add-NativeHelpers
    $outcome = if ($script:native) { 'ready' } else { 'unavailable' }
    Add-LogLine "native helpers $outcome in $($watch.ElapsedMilliseconds) ms"

    [System.Windows.Forms.Application]::EnableVisualStyles()
    $screen = [System.Drawing.Graphics]::FromHwnd([IntPtr]::Zero)
    $script:scale = $screen.DpiX / 96
    $screen.Dispose()
    New-StatusWindow

    return @{
        now = { [DateTimeOffset]::UtcNow.ToUnixTimeMilliseconds() }
        log = {
            param($text)
            Add-LogLine $text
            try {
                $all = ($script:lines -join "`r`n") + "`r`n"
                [System.IO.File]::WriteAllText($script:config.logPath, $all)
            } catch { }
        }
        show = { param($phase) Show-Phase $phase }
        pump = { param($seconds) Wait-Action $seconds }
        appRunning = {
            try {
                -not [System.Diagnostics.Process]::GetProcessById($script:config.appPid).HasExited
            } catch { $false }
        }
        setupRunning = {
            if (-not $script:config.setupPath) { return $false }
            $name = [System.IO.Path]::GetFileNameWithoutExtension($script:config.setupPath)
            [System.Diagnostics.Process]::GetProcessesByName($name).Length -gt 0
        }
        readHandover = { Read-TextFile $script:config.handoverPath }
        openApp = {
            try {
                [void][System.Diagnostics.Process]::Start($script:config.appPath)
                $true
            } catch { $false }
        }
        finish = {
            $script:finishing = $true
            try {
                if (-not $script:form.IsDisposed) {
                    $script:form.Close()
                    $script:form.Dispose()
                }
            } catch { }
            Remove-WindowFiles $script:config
        }
    }
}

function Add-LogLine($text) {
    $script:lines += "$([DateTime]::UtcNow.ToString('o')) $text"
}

# Sharp text on scaled displays, a dark title bar and the icon in full size. All of it is optional.
function Add-NativeHelpers {
    try {
        Add-Type -Namespace Lumora -Name StatusNative -MemberDefinition @'
[DllImport("user32.dll")]
public static extern bool SetProcessDPIAware();
[DllImport("dwmapi.dll")]
public static extern int DwmSetWindowAttribute(IntPtr window, int attribute, ref int value, int size);
[DllImport("user32.dll", CharSet = CharSet.Unicode)]
public static extern uint PrivateExtractIcons(
    string file, int index, int width, int height, IntPtr[] icons, uint[] ids, uint count, uint flags);
'@
        [void][Lumora.StatusNative]::SetProcessDPIAware()
        return $true
    } catch {
        return $false
    }
}

function New-StatusWindow {
    $layout = Get-StatusLayout 'updating'
    $panel = [System.Drawing.ColorTranslator]::FromHtml('#171E2E')
    $textColor = [System.Drawing.ColorTranslator]::FromHtml('#E7ECF5')
    $muted = [System.Drawing.ColorTranslator]::FromHtml('#97A3BD')

    $form = New-Object System.Windows.Forms.Form
    $script:form = $form
    $form.Text = 'Lumora'
    $form.AutoScaleMode = 'None'
    $form.FormBorderStyle = 'FixedSingle'
    $form.MaximizeBox = $false
    $form.MinimizeBox = $false
    $form.StartPosition = 'CenterScreen'
    # Above the windows of the copy that is being replaced
    $form.TopMost = $true
    $form.ShowInTaskbar = $true
    $form.BackColor = $panel
    $form.ForeColor = $textColor
    $form.ClientSize = New-Object System.Drawing.Size (ConvertTo-Pixels $layout.size)
    try {
        $form.Icon = [System.Drawing.Icon]::ExtractAssociatedIcon($script:config.appPath)
    } catch { }

    $picture = New-Object System.Windows.Forms.PictureBox
    $picture.SizeMode = 'Zoom'
    # Read now, while the old copy's program is still in its place
    $picture.Image = Get-AppPicture
    Set-Frame $picture $layout.icon

    $script:title = New-StatusLabel 14 ([System.Drawing.FontStyle]::Bold) $textColor
    Set-Frame $script:title $layout.title
    $script:detail = New-StatusLabel 12 ([System.Drawing.FontStyle]::Regular) $muted
    Set-Frame $script:detail $layout.detail

    $script:bar = New-Object System.Windows.Forms.ProgressBar
    $script:bar.Style = 'Marquee'
    $script:bar.MarqueeAnimationSpeed = 30
    Set-Frame $script:bar $layout.bar

    $script:buttons = @{
        open = New-StatusButton 'open' { $script:pending = 'open' }
        close = New-StatusButton 'close' { $script:pending = 'close' }
        ok = New-StatusButton 'ok' { $script:pending = 'close' }
    }
    $form.Controls.AddRange(@(
        $picture, $script:title, $script:detail, $script:bar,
        $script:buttons.open, $script:buttons.close, $script:buttons.ok
    ))

    $form.Add_FormClosing({ if (-not $script:finishing) { $script:pending = 'close' } })
    $form.Add_Shown({
        # The old copy waits for this before it quits.
        try {
            $marker = Join-Path $script:config.tempDir 'shown'
            [System.IO.File]::WriteAllText($marker, 'shown')
        } catch { }
    })
    if ($script:native) {
        try {
            $dark = 1
            [void][Lumora.StatusNative]::DwmSetWindowAttribute($form.Handle, 20, [ref]$dark, 4)
        } catch { }
    }
}

function New-StatusLabel($size, $style, $color) {
    $label = New-Object System.Windows.Forms.Label
    $label.AutoSize = $false
    $label.UseMnemonic = $false
    $label.ForeColor = $color
    $label.Font = New-StatusFont $size $style
    return $label
}

function New-StatusButton($id, $onClick) {
    $button = New-Object System.Windows.Forms.Button
    $button.Text = $script:config.buttons.$id
    $button.FlatStyle = 'Flat'
    $button.FlatAppearance.BorderSize = 0
    $button.Font = New-StatusFont 12 ([System.Drawing.FontStyle]::Regular)
    $button.Visible = $false
    $button.Add_Click($onClick)
    return $button
}

function New-StatusFont($size, $style) {
    $pixels = [single]($size * $script:scale)
    $unit = [System.Drawing.GraphicsUnit]::Pixel
    return New-Object System.Drawing.Font 'Segoe UI', $pixels, $style, $unit
}

# The program's icon in full size, or the small one that Windows shows for the file.
function Get-AppPicture {
    $file = $script:config.iconPath
    if (-not $file) { return $null }
    if ($script:native) {
        try {
            $size = [int][Math]::Round(64 * $script:scale)
            $icons = New-Object 'IntPtr[]' 1
            $ids = New-Object 'uint32[]' 1
            $count = [Lumora.StatusNative]::PrivateExtractIcons($file, 0, $size, $size, $icons, $ids, 1, 0)
            if ($count -ge 1 -and $count -ne [uint32]::MaxValue -and $icons[0] -ne [IntPtr]::Zero) {
                return [System.Drawing.Icon]::FromHandle($icons[0]).ToBitmap()
            }
        } catch { }
    }
    try { return [System.Drawing.Icon]::ExtractAssociatedIcon($file).ToBitmap() } catch { return $null }
}

function ConvertTo-Pixels($lengths) {
    return @(foreach ($length in $lengths) { [int][Math]::Round($length * $script:scale) })
}

function Set-Frame($control, $frame) {
    $x, $y, $width, $height = ConvertTo-Pixels $frame
    $control.SetBounds($x, $y, $width, $height)
}

function Show-Phase($phase) {
    $words = $script:config.text.$phase
    $script:title.Text = $words.title
    $script:detail.Text = $words.detail
    $script:bar.Visible = Test-BusyPhase $phase
    foreach ($button in $script:buttons.Values) { $button.Visible = $false }
    $primary = $true
    foreach ($spec in (Get-StatusLayout $phase).buttons) {
        $button = $script:buttons[$spec.id]
        Set-Frame $button $spec.frame
        if ($primary) {
            $button.BackColor = [System.Drawing.ColorTranslator]::FromHtml('#2F7BFF')
            $button.ForeColor = [System.Drawing.Color]::White
            $script:form.AcceptButton = $button
        } else {
            $button.BackColor = [System.Drawing.ColorTranslator]::FromHtml('#2A3448')
            $button.ForeColor = $script:form.ForeColor
        }
        $primary = $false
        $button.Visible = $true
    }
    if (-not $script:form.Visible) { $script:form.Show() }
    $script:form.Activate()
    [System.Windows.Forms.Application]::DoEvents()
}

# Handles the window's events until the user acts or the time is over.
function Wait-Action($seconds) {
    $watch = [System.Diagnostics.Stopwatch]::StartNew()
    while (-not $script:pending -and $watch.ElapsedMilliseconds -lt $seconds * 1000) {
        [System.Windows.Forms.Application]::DoEvents()
        if ($script:form.IsDisposed -or -not $script:form.Visible) { break }
        Start-Sleep -Milliseconds 20
    }
    if (-not $script:pending) {
        $isClosed = $script:form.IsDisposed -or -not $script:form.Visible
        # Lumora removes the folder when the update does not take place.
        if ($isClosed -or -not (Test-Path -LiteralPath $script:config.tempDir)) {
            $script:pending = 'close'
        }
    }
    $action = $script:pending
    $script:pending = $null
    return $action
}

function Read-TextFile($path) {
    try { return [System.IO.File]::ReadAllText($path) } catch { return $null }
}

function Remove-WindowFiles($config) {
    try {
        if (Read-Handover (Read-TextFile $config.handoverPath) $config.token) {
            [System.IO.File]::Delete($config.handoverPath)
        }
    } catch { }
    try { [System.IO.Directory]::Delete($config.tempDir, $true) } catch { }
}

# The start. Without a configuration, the script only defines its functions.

# The first process is a hidden child of Lumora, and would hide its windows and end with it. The
# second one is neither.
function Start-WindowProcess {
    $start = New-Object System.Diagnostics.ProcessStartInfo
    $start.FileName = [System.Diagnostics.Process]::GetCurrentProcess().MainModule.FileName
    $start.Arguments = '-NoProfile -NonInteractive -Sta -ExecutionPolicy Bypass ' +
        "-File `"$PSCommandPath`" `"$ConfigPath`" window"
    $start.UseShellExecute = $false
    $start.CreateNoWindow = $true
    [void][System.Diagnostics.Process]::Start($start)
}

if ($ConfigPath) {
    $settings = $null
    try {
        $settings = ConvertFrom-Json ([System.IO.File]::ReadAllText($ConfigPath))
        if ($Stage -eq 'window') {
            Watch-Update $settings (New-StatusBridge $settings)
        } else {
            Start-WindowProcess
        }
        exit 0
    } catch {
        if ($settings) {
            try {
                $line = "$([DateTime]::UtcNow.ToString('o')) failed: $($_.Exception.Message)`r`n"
                [System.IO.File]::AppendAllText($settings.logPath, $line)
            } catch { }
            Remove-WindowFiles $settings
        }
        exit 1
    }
}
