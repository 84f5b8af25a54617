/*
 * Builds the app and makes dist-server anew from the bundled server and a copy of dist.
 */
import { cpSync, rmSync } from 'node:fs'
import path from 'node:path'
import { buildApp, install, root } from './prepare.mjs'

install()
buildApp()
const target = path.join(root, 'dist-server')
rmSync(target, { recursive: true, force: true })
/**
 * A static import would be loaded before install() has run.
 */
const { bundleServer } = await import('../web/bundle.js')
await bundleServer(path.join(target, 'server.js'))
cpSync(path.join(root, 'dist'), path.join(target, 'app'), { recursive: true })
console.log('Built. The folder dist-server has all that a server needs: node dist-server/server.js')
