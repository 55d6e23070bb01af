/*
 * Draws the floating display from the state that the phone last reported, and sends each touch on
 * it back into the phone's window as a `hud` event. It keeps no state of its own, so a button
 * changes nothing here until new props arrive.
 */
import type {Hud, HudTouch} from './panel-state';
import {findPhone} from './phone-frame';

/** As it floats over whatever the driver has open. */
export function FloatingDisplay({hud, speedKmh}: {hud: Hud; speedKmh: number}) {
  const {speedLimitKmh, toleranceKmh, warning, rides, isLight} = hud;
  // The margin itself is allowed: with a limit of 50 and a tolerance of 5, 55 is fine and 55.4 is
  // too fast, though both are shown as 55. An unknown limit, 0, never marks the speed.
  const isTooFast = speedLimitKmh > 0 && speedKmh > speedLimitKmh + toleranceKmh;
  return (
    <aside aria-label="Màn hình nổi" className="hud" style={{colorScheme: isLight ? 'light' : 'dark'}}>
      <div>
        {speedLimitKmh > 0 && (
          <span role="img" aria-label={`Giới hạn ${speedLimitKmh}`} className="limit">
            {speedLimitKmh}
          </span>
        )}
        <b className={isTooFast ? 'fast' : undefined}>{Math.round(speedKmh)}</b>
        <p>{warning || 'Đường thông thoáng'}</p>
        <button type="button" aria-label="Đóng màn hình nổi" onClick={() => touch('hide')}>
          ✕
        </button>
      </div>
      {rides.map(({rideId, timeLabel, summary, groupName}) => (
        <div key={rideId}>
          <button type="button" className="ride" onClick={() => touch('onHudOpenApp', rideId)}>
            {[timeLabel, summary].filter(Boolean).join(' · ')}
            <small>{groupName}</small>
          </button>
          <button type="button" onClick={() => touch('onHudDismissRide', rideId)}>
            Bỏ qua
          </button>
          <button type="button" className="main" onClick={() => touch('onHudAcceptRide', rideId)}>
            Nhận
          </button>
        </div>
      ))}
    </aside>
  );
}

function touch(event: HudTouch['event'], rideId = '') {
  // Built in this window but dispatched on the phone's, so the listeners there hear it. Without a
  // phone frame the touch is dropped.
  findPhone()?.dispatchEvent(new CustomEvent<HudTouch>('hud', {detail: {event, rideId}}));
}
