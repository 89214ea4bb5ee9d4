import { app } from 'electron'
import { autoUpdater } from 'electron-updater'
import log from 'electron-log/main'
import { parse } from 'yaml'
log.info(app, autoUpdater, parse)
