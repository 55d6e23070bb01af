import {createAccount} from './account';
import {createBase} from './base';
import {createBroadcast} from './broadcast';
import {createChat} from './chat';
import {createClock} from './clock';
import {createCorridor} from './corridor';
import {createFilters} from './filters';
import {createGroups} from './groups';
import {createInbox} from './inbox';
import {createMonitoring} from './monitoring';
import {createNav} from './nav';
import type {Outside, Remove} from './outside';
import {createRides} from './rides';
import {createSettings} from './settings';
import {createSpeech} from './speech';
import {createTraffic} from './traffic';
import {createZalo} from './zalo';

export type App = ReturnType<typeof createApp>;

/** Before the first draw: everything is there, nothing listens yet. A feature gets those that are made before it. */
export function createApp(outside: Outside) {
  const base = createBase(outside);
  const nav = createNav(base);
  const clock = createClock(base);
  const settings = createSettings(base);
  const groups = createGroups(base);
  const speech = createSpeech({...base, clock});
  const traffic = createTraffic({...base, nav, clock, speech});
  const first = {...base, nav, clock, settings, groups, speech, traffic};

  const zalo = createZalo(first);
  const chat = createChat({...first, zalo});
  const filters = createFilters({...first, zalo});
  const corridor = createCorridor(first);
  const rides = createRides({...first, zalo, chat, filters, corridor});
  const broadcast = createBroadcast({...first, zalo, chat, rides});
  const inbox = createInbox({...first, zalo, chat, rides, broadcast});
  const monitoring = createMonitoring({...first, zalo, filters, rides});
  const account = createAccount({...first, zalo, filters, rides, broadcast});
  return {...first, zalo, chat, filters, corridor, rides, broadcast, inbox, monitoring, account};
}

/** After the first draw. Gives what ends it; an app that was stopped is not started again. */
export function startApp(app: App): Remove {
  app.saved.start();
  app.online.start();
  app.clock.start();
  app.nav.start();
  app.groups.start();
  app.speech.start();
  app.traffic.start();
  app.filters.start();
  app.corridor.start();
  app.account.start();
  app.chat.start();
  app.broadcast.start();
  app.inbox.start(); // It must listen before the messenger connects.
  app.rides.start();
  app.monitoring.start();
  app.zalo.start();
  app.life.add(app.outside.onRunState(state => (state === 'active' ? wakeUp(app) : flush(app))));

  return function stop() {
    app.rides.callOffWaiting(); // Nothing more may be sent.
    if (!app.life.over) flush(app); // A phone that was emptied stays so.
    app.life.over = true;
    app.chat.handleStopVoiceNote();
    app.zalo.disconnect();
    app.monitoring.stop();
    app.life.end();
  };
}

/** Android may end the app at any moment from here on. */
function flush({saved, chat, filters}: App) {
  saved.flush();
  filters.flush();
  chat.flush();
}

function wakeUp({clock, monitoring, zalo, speech, traffic, online, account}: App) {
  clock.refresh();
  monitoring.refresh();
  void monitoring.refreshPostNotificationsStatus();
  zalo.probeZaloConnection();
  speech.refreshVoiceStatus();
  traffic.refreshStatus();
  online.refresh();
  account.refresh();
}
