import {requireNativeComponent, type ViewProps} from 'react-native';
import {findNativeModule} from '../../base/native-module';
import {ZALO_BRIDGE} from './native-bridge';

let chatView: ReturnType<typeof findChatView> | undefined;

/** The messenger's web page, or null on a phone that cannot show it. React Native makes each native view only once. */
export function getZaloChatNativeView() {
  if (chatView === undefined) chatView = findChatView();
  return chatView;
}

function findChatView() {
  try {
    return findNativeModule(ZALO_BRIDGE) && requireNativeComponent<ViewProps>(ZALO_BRIDGE);
  } catch {
    return null;
  }
}
