/*
 * Offers the parameters of the played scene as selects and checkboxes, and writes each change into
 * the page's address. A change that the running phone can follow is passed on to its frame with an
 * event; any other reloads the whole page. The controls hold no copy of the scene, but read it
 * from `scene` at each render.
 */
import {useReducer} from 'react';
import {ROADS, stretchAt} from '../peers/server/roads';
import {RIDE_LISTENER} from '../src/device/ride-listener-module';
import {TTS_BOOST} from '../src/device/speech-module';
import {TRAFFIC_HUD} from '../src/device/traffic-hud-module';
import {ZALO_BRIDGE} from '../src/zalo/phone/native-bridge';
import {findRoad} from './drive';
import {findPhone} from './phone-frame';
import {forgetDriver} from './sample-driver';
import {scene, sceneList} from './scene';
import {forgetWebSession} from './web-session';

/** What the page plays. It stands in the address, so that a scene can be passed on. */
export function SceneControls() {
  // React does not notice a changed address, so the counter is there only to force a render after
  // `changeScene`.
  const [, redraw] = useReducer(count => count + 1, 0);
  const change = (name: string, values: string[]) => {
    changeScene(name, values);
    redraw();
  };
  return (
    <section aria-label="Cảnh" className="scene">
      {CHOICES.map(({name, label, none, values, tell = value => value}) => {
        // The address may hold a value that is not among the choices. It is added to the options
        // below, so that the select can show it; the `Set` keeps a listed one from appearing
        // twice.
        const chosen = scene().get(name) ?? '';
        return (
          <label key={name}>
            {label}
            <select value={chosen} onChange={({target}) => change(name, target.value ? [target.value] : [])}>
              <option value="">{none}</option>
              {[...new Set([...values, chosen])].filter(Boolean).map(value => (
                <option key={value} value={value}>
                  {tell(value)}
                </option>
              ))}
            </select>
          </label>
        );
      })}
      <div>
        {SWITCHES.map(([name, value, label]) => {
          // Several switches can share a name, as those of `deny` do, so a toggle must keep the
          // other values. The switch is on if leaving out its own value makes the list shorter:
          // `microphone,share` without `share` has one entry instead of two.
          const others = sceneList(name).filter(other => other !== value);
          const isOn = others.length < sceneList(name).length;
          return (
            <label key={label}>
              <input type="checkbox" checked={isOn} onChange={() => change(name, isOn ? others : [...others, value])} />
              {label}
            </label>
          );
        })}
      </div>
      <a href="/peer/zalo/chat" target="_blank" rel="noreferrer">
        Viết trong các nhóm Zalo
      </a>
    </section>
  );
}

interface Choice {
  name: string;
  label: string;
  /** What a page without the parameter plays. */
  none: string;
  values: string[];
  /**
   * Gives the text for a value; without it the value is shown as it is.
   */
  tell?: (value: string) => string;
}

const CHOICES: Choice[] = [
  {name: 'drive', label: 'Chuyến đi', none: 'Vị trí thật', values: ROADS.map(({id}) => id), tell: nameRoad},
  {name: 'driver', label: 'Tài xế', none: 'Có tuyến canh', values: ['new'], tell: () => 'Máy mới'},
  {name: 'pace', label: 'Nhịp', none: '× 1', values: ['4', '10', '60'], tell: pace => `× ${pace}`},
  {name: 'at', label: 'Giờ mở máy', none: 'Bây giờ', values: ['05:30', '12:00', '17:55', '22:00']},
  {name: 'size', label: 'Cỡ máy', none: 'Vừa cửa sổ', values: ['360x800', '412x915', '915x412']},
  {name: 'oem', label: 'Hãng máy', none: 'Khác', values: ['honor', 'xiaomi', 'samsung', 'oppo', 'vivo']},
  {
    name: 'without',
    label: 'Thiếu mô-đun',
    none: 'Không thiếu',
    values: [RIDE_LISTENER, TTS_BOOST, TRAFFIC_HUD, ZALO_BRIDGE, 'PelmorGuard', 'KeepAwake'],
  },
];

function nameRoad(id: string): string {
  // Named after the stretch at half its length. The address may carry an id that belongs to no
  // road, which is then shown itself.
  const road = findRoad(id);
  return road ? stretchAt(road, road.line.totalKm / 2).name : id;
}

const SWITCHES: [name: string, value: string, label: string][] = [
  ['offline', '', 'Mất mạng'],
  ['gps', 'stale', 'Mất GPS'],
  ['gps', 'off', 'Tắt định vị'],
  ['voice', 'none', 'Không có giọng Việt'],
  ['keyboard', '300', 'Bàn phím che màn hình'],
  ['deny', 'microphone', 'Chặn micro'],
  ['deny', 'location', 'Chặn vị trí'],
  ['deny', 'notifications', 'Chặn thông báo'],
  ['deny', 'listener', 'Chặn đọc thông báo'],
  ['deny', 'share', 'Chặn chia sẻ'],
  ['service', 'running', 'Dịch vụ đã chạy từ trước'],
  ['session', 'none', 'Chưa đăng nhập Zalo'],
];

/** These the phone hears of while it runs. */
const LIVE = ['offline', 'gps', 'voice', 'deny'];

function changeScene(name: string, values: string[]) {
  const changed = scene();
  // Values share one parameter, joined by commas, as in `deny=microphone,location`. An empty list
  // removes the parameter, but a list with one empty string keeps it without a value, which is how
  // `offline` is switched on.
  if (values.length > 0) changed.set(name, values.join());
  else changed.delete(name);
  const address = `?${changed}`;
  // Replaces the entry, so that the back button does not step through old scenes. It has to come
  // before the reload, which loads the address as it stands then.
  history.replaceState(null, '', address);
  if (name === 'session') forgetWebSession();
  if (name === 'driver') forgetDriver();
  if (!LIVE.includes(name)) return location.reload();
  const phone = findPhone();
  // The frame has an address of its own. It is changed before the event, so that whoever hears the
  // event can already read the new scene there.
  phone?.history.replaceState(null, '', address);
  phone?.dispatchEvent(new Event('scene'));
}
