import type {ComponentType} from 'react';
import {AppRegistry} from 'react-native';
import {App} from '../src/app/ui/app';
import {BroadcastPage} from './pages/broadcast-page';
import {ChatPage} from './pages/chat-page';
import {CorridorPage} from './pages/corridor-page';
import './drag';
import {FiltersPage} from './pages/filters-page';
import {HistoryPage} from './pages/history-page';
import {KitPage} from './pages/kit-page';
import {MapPage} from './pages/map-page';
import {PhonePage} from './pages/phone-page';
import {RidesPage} from './pages/rides-page';
import {SamplePage} from './pages/sample-page';
import {scene} from './scene';

/** What the phone shows in place of the app, when its name stands in the address. */
const PAGES: [name: string, Page: ComponentType][] = [
  ['chat', ChatPage],
  ['broadcast', BroadcastPage],
  ['corridor', CorridorPage],
  ['filters', FiltersPage],
  ['history', HistoryPage],
  ['kit', KitPage],
  ['map', MapPage],
  ['phone', PhonePage],
  ['rides', RidesPage],
];
const [, Page] = PAGES.find(([name]) => scene().has(name)) ?? [];

const Root = () =>
  Page ? (
    <SamplePage>
      <Page />
    </SamplePage>
  ) : (
    <App />
  );

AppRegistry.registerComponent('App', () => Root);
AppRegistry.runApplication('App', {rootTag: document.getElementById('phone')});
