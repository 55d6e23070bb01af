/*
 * Shows the phone in a frame scaled to the window, the floating display over it, and beside it a
 * panel that tells what the phone is doing. The phone sends its whole state to this window in a
 * `phone` event; `watchPhone` keeps the latest and has React render, and the parts below get it as
 * props. Two parts go their own way: the clock polls the frame for its time, and the QR code posts
 * to the local messenger, whose answer comes back only through the phone's state.
 */
import './panel.css';
import {useEffect, useReducer, useState, useSyncExternalStore} from 'react';
import {createRoot} from 'react-dom/client';
import {DARK_COLORS, LIGHT_COLORS} from '../src/ui/theme';
import {FloatingDisplay} from './panel-hud';
import {RoadMap} from './panel-road';
import {SceneControls} from './panel-scene';
import {type Line, type PhoneState, SILENT_PHONE} from './panel-state';
import {post} from './peer';
import {findPhone} from './phone-frame';
import {readPace, scene} from './scene';

/**
 * Kept outside of React, because `useSyncExternalStore` must get the same object from its snapshot
 * until something has changed.
 */
let latest = SILENT_PHONE;

/**
 * Stands outside of `Desk` so that it stays the same function; one made in each render would make
 * React unsubscribe and subscribe every time.
 */
function watchPhone(redraw: () => void) {
  const hear = ({detail}: WindowEventMap['phone']) => {
    latest = detail;
    redraw();
  };
  addEventListener('phone', hear);
  return () => removeEventListener('phone', hear);
}

/** The address changes with the scene, and the phone shall not start anew each time. */
const openedAddress = location.href;

function Desk() {
  const phone = useSyncExternalStore(watchPhone, () => latest);
  const {width, height, scale} = usePhoneSize();
  return (
    <main className={width > height ? 'lying' : undefined}>
      <div className="phone" style={{width: width * scale, height: height * scale}}>
        <iframe name="phone" title="Điện thoại" src={openedAddress} style={{width, height, scale}} />
        {phone.hud.isVisible && <FloatingDisplay hud={phone.hud} speedKmh={phone.fix?.speedKmh ?? 0} />}
      </div>
      <Panel {...phone} />
    </main>
  );
}

/** Around the phone: its edge, and some air. */
const MARGIN = 52;

/** By itself the phone is as high as the window lets it; one of a given size is made smaller instead. */
function usePhoneSize() {
  // The window's size is read during the render, so a resize only has to cause one.
  const [, measure] = useReducer(count => count + 1, 0);
  useEffect(() => {
    addEventListener('resize', measure);
    return () => removeEventListener('resize', measure);
  }, []);
  const [roomX, roomY] = [innerWidth - MARGIN, innerHeight - MARGIN];
  // The defaults apply only where `size` is missing: 412 wide, and as high as there is room, up to
  // 915.
  const [width = 412, height = Math.min(915, roomY)] = scene().get('size')?.split('x').map(Number) ?? [];
  // Shrinks but never enlarges. For `915x412` in a window of 500 by 800, the room is 448 by 748
  // and the scale about 0.49. CSS scaling leaves the frame's place in the layout as large as
  // before, so `Desk` gives the box around it the scaled size.
  return {width, height, scale: Math.min(1, roomX / width, roomY / height)};
}

/**
 * The QR code stays from the moment the phone has one until it is confirmed or expired. A scanned
 * code is still shown, with its button disabled.
 */
function Panel({spoken, deeds, service, isKeptAwake, isGpsRunning, fix, zones, qr}: PhoneState) {
  return (
    <div className="panel">
      <div className="columns">
        <div className="news">
          <header>
            <PhoneClock />
            {isGpsRunning && <span>GPS theo xe</span>}
            {isKeptAwake && <span>Màn hình luôn sáng</span>}
          </header>
          {qr?.dataUrl && !qr.confirmed && !qr.expired && <QrCode image={qr.dataUrl} isScanned={qr.scanned} />}
          {service && <ServiceNotification {...service} />}
          {fix && <RoadMap fix={fix} zones={zones} />}
          <Lines title="Đã đọc" lines={spoken} />
          <Lines title="Máy đã làm" lines={deeds} />
        </div>
        <SceneControls />
      </div>
    </div>
  );
}

const ServiceNotification = ({activeRouteCount, acceptedToday, zaloConnected}: NonNullable<PhoneState['service']>) => (
  <section aria-label="Thông báo">
    <b>Pelmor đang canh cuốc</b>
    <p>{`${activeRouteCount} tuyến · ${acceptedToday} cuốc hôm nay · ${zaloConnected ? 'Đã nối Zalo' : 'Chưa nối Zalo'}`}</p>
  </section>
);

/** The phone's own time, which may run faster. */
function PhoneClock() {
  const [nowMs, setNow] = useState(0);
  useEffect(() => {
    // Asks the frame's own `Date`, since time there may run at another pace than in this window.
    // Without a frame the answer is 0, which shows as dashes.
    const timer = setInterval(() => setNow(findPhone()?.Date.now() ?? 0), 250);
    return () => clearInterval(timer);
  }, []);
  const pace = readPace();
  return (
    <>
      <time>{nowMs ? timeOf(nowMs) : '--:--:--'}</time>
      {pace !== 1 && <span>× {pace}</span>}
    </>
  );
}

const timeOf = (ms: number) => new Date(ms).toLocaleTimeString('vi-VN');

function Lines({title, lines}: {title: string; lines: Line[]}) {
  return (
    <section>
      <h2>{title}</h2>
      {lines.length === 0 && <p className="quiet">Chưa có gì</p>}
      <ol aria-label={title}>
        {lines.map(({id, atMs, text}) => (
          <li key={id}>
            <time>{timeOf(atMs)}</time>
            {text}
          </li>
        ))}
      </ol>
    </section>
  );
}

function QrCode({image, isScanned}: {image: string; isScanned: boolean}) {
  const scan = async () => {
    // The image itself tells the messenger which code is meant. If this call fails, it throws
    // before the timer is set, and no confirmation follows.
    await post('/peer/control/messenger/scanQr', [image]);
    setTimeout(() => post('/peer/control/messenger/confirmQr', [image]), CONFIRM_AFTER_MS);
  };
  return (
    <section className="code">
      <img src={image} alt="Mã QR đăng nhập" />
      <div>
        <p>Điện thoại chờ quét mã đăng nhập Zalo.</p>
        <button type="button" className="main" disabled={isScanned} onClick={() => void scan()}>
          {isScanned ? 'Đang xác nhận' : 'Quét mã'}
        </button>
      </div>
    </section>
  );
}

/** The driver reads what his phone asks him. */
const CONFIRM_AFTER_MS = 1000;

for (const [name, color] of Object.entries(LIGHT_COLORS)) {
  const dark = DARK_COLORS[name as keyof typeof LIGHT_COLORS];
  // Each variable holds both shades, and `light-dark` picks one by the `color-scheme` of the
  // element that uses it. So the floating display can be light while the page around it is dark.
  document.documentElement.style.setProperty(`--${name}`, `light-dark(${color}, ${dark})`);
}
const root = document.getElementById('phone');
if (root) createRoot(root).render(<Desk />);
