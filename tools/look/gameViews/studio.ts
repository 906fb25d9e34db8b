// The Studio's workspace chooser.
import { studioViews } from '../studioView.ts';

export default studioViews({}, { 'studio-chooser': async () => {} });
