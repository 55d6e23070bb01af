import {useEffect, useEffectEvent} from 'react';
import {BackHandler} from 'react-native';

/**
 * Hears the phone's back button while the calling component is drawn, and says whether it has dealt with it.
 * What was drawn last is asked first; an open sheet or question keeps the press for itself.
 */
export function useBack(act: () => boolean) {
  const answer = useEffectEvent(act);
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => answer());
    return () => subscription.remove();
  }, []);
}
